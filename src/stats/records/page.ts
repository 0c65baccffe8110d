/** The Records page: leaders, honours and the record book of one period and source. */
import { html, type Markup } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { leagueOptions } from '../../domain/leagues';
import { badge, cardGrid, emptyState, options, section } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { ALL } from '../figures/scopes';
import { seasonLabel, seasonOptions } from '../figures/seasons';
import { chooser, wireChoosers } from '../parts';
import { leaderAwards, v32PerformanceAwards } from './awards';
import { challengeRecords, recordBook } from './book';
import css from './records.css?inline';

// Renders the Records page from the period and source held in `state.ui`. Loading the module
// registers its styles and wires the two choosers; a choice is passed on as a change to
// `recordsSeason` or `recordsLeague`, which `renderRecords` reads. The same season and source go
// to the leaders, the honours and both record tables, so they describe one scope.
styleSheet('vq-records-style', 'screens', css);

declare module '../../data/records' {
  interface UiState {
    recordsSeason?: string;
    recordsLeague?: Id;
  }
}

const recordLeagueOptions = (selected: Id): Markup =>
  html`${options([[ALL, 'All recorded play']], selected)}${leagueOptions(selected)}`;

const filters = (season: string, source: Id) => html`
  <div class="card records-filters">
    ${chooser('records-season', 'Period', seasonOptions(season))}
    ${chooser('records-league', 'Competition source', recordLeagueOptions(source))}
    <p class="note small-print">All recorded play includes league, standalone, Practice, Party and Golf records. League points and league awards still come only from completed Season League Nights.</p>
  </div>`;

export function renderRecords(): Markup {
  const season = state.ui.recordsSeason || ALL;
  // Until a source is chosen here, the one in `statsLeague` is used, and without that all play.
  const source = state.ui.recordsLeague || state.ui.statsLeague || ALL;
  const scope = season === ALL ? 'All-Time' : seasonLabel(season);
  // Built ahead of the page because their text decides its shape: no leaders gives the hint to
  // complete games, no honours leaves out the whole section.
  const leaders = leaderAwards(season, source);
  const honours = v32PerformanceAwards(season, source);
  return pageOf(
    pageHeading(
      'Record Book',
      'Records',
      `${scope} leaders calculated from completed, saved results. Ties remain shared instead of being broken silently.`,
    ),
    html`
      ${filters(season, source)}
      ${section(
        { title: 'Leaders', aside: badge(scope, 'accent') },
        leaders.text ? cardGrid(leaders, 'awards') : emptyState('Complete games to establish the first leaders.'),
      )}
      ${honours.text && section({ title: 'Performance honours', aside: badge('MORE WAYS TO LEAD') }, cardGrid(honours, 'awards'))}
      ${recordBook(season, source)}
      ${challengeRecords(season, source)}`,
  );
}

// The keys must equal the ids given to `chooser` in `filters`, as they become the selectors
// `#records-season` and `#records-league`.
wireChoosers({
  'records-season': recordsSeason => ({ recordsSeason }),
  'records-league': recordsLeague => ({ recordsLeague }),
});
