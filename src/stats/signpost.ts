/** For a stored document that still names the page of statistics: where they are found now. */
import { html, type Markup } from '../core/markup';
import { type PageLink, pageCard } from '../page/page-card';
import { pageHeading, pageOf } from '../page/page-head';
import { PICTURES } from '../page/pictures/pictures';
import { sharedStatsCard } from '../sync/screens/shared-stats';

/**
 * The order of the rows is the order of the cards. PLACES.map also hands pageCard the index and
 * the array, so a second parameter there would receive a number.
 */
const PLACES: PageLink[] = [
  ['leagues', 'League statistics', 'Choose a league and season.', PICTURES.table],
  ['tournaments', 'Tournament statistics', 'Open a tournament for its results and performance.', PICTURES.bracket],
  ['players', 'Player career statistics', 'Open a player profile for career and context breakdowns.', PICTURES.player],
];

/**
 * The shared card comes first and stays outside the grid, which holds one card for each row of
 * PLACES.
 */
export const v48StatsMoved = (): Markup =>
  pageOf(
    pageHeading('Statistics', 'Statistics are now contextual', 'Vq no longer uses one global statistics dashboard.'),
    html`${sharedStatsCard()}<div class="v48-more-grid stats-signpost">${PLACES.map(pageCard)}</div>`,
  );
