/** The League Hub: the list of leagues, and the page of each. */
import { fmtDate, seasonFor, today } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { nameOf, state } from '../../data/document';
import type { Id, League, NightRecord, TournamentRecord } from '../../data/records';
import { leagueById } from '../../domain/leagues';
import { badge, cardGrid, emptyState, figures, fold, listRow, section } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { placeMedal } from '../../page/pictures/medal';
import { leagueLogo } from '../../scorers/frame/league-identity';
import { counted } from '../night/labels';
import { liveStandings, resultsRecorded } from '../night/standings/standings';
import { shortStandingsTable } from '../night/standings/table';
import { v47ActivityNightCard } from '../session-cards';
import {
  countsForSeason,
  hubPlaces,
  isLeagueEvent,
  ownNights,
  runningTournaments,
  v47LeagueNights,
  v47LeaguePeople,
  v47LeagueTournamentRows,
} from './league-play';

/**
 * Worked out anew at each call, so a page drawn after the season has turned shows the new one.
 */
const currentSeason = () => seasonFor(today());

/**
 * Gives `false` for an empty list, which leaves out the whole section with its heading.
 */
const activeNights = (nights: NightRecord[], aside?: Markup): MarkupPart =>
  nights.length > 0 &&
  section(
    { title: 'Active League Nights', aside },
    cardGrid(nights.map(v47ActivityNightCard), 'hub-cards running-nights'),
  );

const activeTournaments = (title: string, tournaments: TournamentRecord[]): MarkupPart =>
  tournaments.length > 0 && section({ title }, cardGrid(tournaments.map(hubPlaces.activeTournamentCard), 'hub-cards'));

/**
 * `calls` makes the button the primary one. The list sets it for the one league whose id is
 * `next`, or for none.
 */
const v47LeagueCard = (league: League, calls: boolean): Markup => html`
  <article class="card league-card">
    <div class="league-name">
      ${leagueLogo(league)}
      <div>
        <h3>${personName(league.name)}</h3>
        <p class="note">${currentSeason().label}</p>
      </div>
    </div>
    ${figures([
      ['Active', v47LeagueNights(league.id).length],
      ['Completed', v47LeagueNights(league.id, 'complete').length],
      ['Players', v47LeaguePeople(league.id).length],
    ])}
    <button type="button" class="${calls && 'primary'}" data-v47-open-league="${league.id}">Open League</button>
  </article>`;

/** Where the next night will most likely be: the league that has played last, or a newer one. */
function likeliest(): Id | undefined {
  // Takes the last night in the list whose league can still be found; nights of deleted leagues
  // are passed over.
  const played = ownNights().findLast(({ leagueId }) => leagueById(leagueId));
  const newest = state.leagues.at(-1);
  // The newer date wins. If the last night was created at 200 and the newest league at 300, the
  // new league is chosen; with the league at 100, it is the league of that night. Without any such
  // night the newest league is taken, and without leagues the result is undefined.
  return played && !(newest && newest.createdAt > played.createdAt) ? played.leagueId! : newest?.id;
}

function v47RenderLeagueList(): Markup {
  const { leagues } = state;
  const nights = leagues.flatMap(league => v47LeagueNights(league.id));
  // As long as any league has a night or tournament running, no card is highlighted, because the
  // running one should draw the eye.
  const next = leagues.some(somethingRuns) ? undefined : likeliest();
  const actions = html`
    <div class="button-row hub-actions">
      <button type="button" data-start-match-night>Start Match Night</button>
      <button type="button" data-v47-new-league>+ New League</button>
    </div>`;
  // Active nights and tournaments come first and vanish when there are none. A single league
  // without an active night gets the `fills-page` kind, since its card is then nearly alone on the
  // page.
  return pageOf(
    pageHeading(
      'Leagues',
      'League Hub',
      'Choose a league, create a new one, or resume active organised play.',
      actions,
    ),
    html`
      ${activeNights(nights, badge(`${nights.length} ACTIVE`, 'accent'))}
      ${activeTournaments(
        'League Tournaments',
        leagues.flatMap(league => runningTournaments(league.id)),
      )}
      ${section(
        { title: 'My Leagues', kind: leagues.length === 1 && !nights.length ? 'fills-page' : '' },
        leagues.length
          ? cardGrid(
              leagues.map(league => v47LeagueCard(league, league.id === next)),
              'hub-cards',
            )
          : emptyState('No leagues yet.'),
      )}`,
  );
}

/** What runs comes before anything new. */
const somethingRuns = ({ id }: League) => v47LeagueNights(id).length > 0 || runningTournaments(id).length > 0;

/**
 * Starting a night is the primary action only while nothing runs in this league. Each button
 * carries the league's id, which its click handler receives.
 */
const actionsOf = (league: League): Markup => html`
  <div class="button-row league-actions">
    <button type="button" class="${!somethingRuns(league) && 'primary'}" data-v47-start-league-night="${league.id}">+ League Night</button>
    <button type="button" data-v47-new-league-tournament="${league.id}">+ Tournament</button>
    <button type="button" data-v47-league-history="${league.id}">History</button>
    <button type="button" data-v47-league-records="${league.id}">Records</button>
  </div>`;

function overview({ id }: League): Markup {
  const active = v47LeagueNights(id);
  const { key } = currentSeason();
  // A completed night counts only if it counts for the season and its season key is the current
  // one; a night without a season is left out.
  const completed = v47LeagueNights(id, 'complete').filter(
    night => countsForSeason(night) && night.season?.key === key,
  );
  // Completed tournaments are not counted directly but are what remains of all rows: 5 rows with 2
  // running read as 3 completed.
  const running = runningTournaments(id).length;
  const part = (title: string, count: MarkupPart, line: string) =>
    html`<div><h3>${title}</h3>${count}<p class="note">${line}</p></div>`;
  return html`
    <div class="league-counts">
      ${part(
        'Current Season',
        figures([['active season nights', active.filter(countsForSeason).length]]),
        `${completed.length} completed this season. ${active.filter(isLeagueEvent).length} active wins-only league events.`,
      )}
      ${part(
        'League Tournaments',
        figures([['resumable', running]]),
        `${counted(v47LeagueTournamentRows(id).length - running, 'completed tournament')}.`,
      )}
      ${part('League Results', null, 'History and records remain content, not configuration.')}
    </div>`;
}

/**
 * Places come from the position in the list that `v47LeagueStandings` returns, so two players with
 * equal points still get successive medals. Missing points are shown as 0.
 */
function topFive({ id }: League): Markup {
  const rows = hubPlaces.v47LeagueStandings(id).map(({ playerId, seasonPoints }, place) =>
    listRow({
      lead: placeMedal(place + 1),
      title: personName(nameOf(playerId)),
      trail: html`<span><strong class="figure">${seasonPoints || 0}</strong> pts</span>`,
    }),
  );
  return fold(
    'Standings · Current Season',
    rows.length
      ? html`<div class="row-list top-five">${rows}</div>`
      : emptyState('No completed league results for the current season yet.'),
  );
}

/**
 * Shows the first active night only, and nothing at all if none is active. The table is reckoned
 * from that night as it stands, apart from the season standings in the fold below it.
 */
function vq47HostLiveLeague(league: League): Markup {
  const [night] = v47LeagueNights(league.id);
  if (!night) return html``;
  return fold(
    html`Live League Night <small class="note">${fmtDate(night.date)} · ${resultsRecorded(night)} results recorded</small>`,
    html`
      ${shortStandingsTable(liveStandings(night))}
      <p class="note small-print">Live League Night table. Season statistics below remain based on saved League results.</p>`,
  );
}

/**
 * What runs stands above the buttons for something new, and the folds for reading come after. A
 * part without content gives nothing to draw, so an idle league begins with its actions.
 */
export function v47RenderLeagueDetail(league: League): Markup {
  const { id, name } = league;
  const line = `${currentSeason().label} · ${counted(v47LeaguePeople(id).length, 'known player')}`;
  const actions = html`
    <div class="button-row hub-actions">
      <button type="button" data-v47-league-back>All Leagues</button>
      <button type="button" data-v47-manage-league="${id}">Manage</button>
    </div>`;
  return html`
    <section class="ui657-generic-stage" data-m15d-r3-open-league="${id}">
      <div class="league-name league-bar">
        ${leagueLogo(league)}
        ${pageHeading('League Hub', personName(name), line)}
        ${actions}
      </div>
      <div class="league-play">
        ${activeNights(v47LeagueNights(id))}
        ${activeTournaments('Active Tournaments', runningTournaments(id))}
        ${actionsOf(league)}
        <div class="league-more">
          ${vq47HostLiveLeague(league)}
          ${topFive(league)}
          ${fold('League overview', overview(league))}
        </div>
      </div>
      ${hubPlaces.statistics(league)}
    </section>`;
}

export function renderLeagues(): Markup {
  // Comes before the look at `leagueHubId`: a device that reports itself as a night phone gets its
  // own league view, whatever league was opened before.
  if (neighbour('VqM22Sync')?.isNightPhone?.()) return html`${hubPlaces.vq47DeviceLeague()}`;
  // The id may be null, as the All Leagues button sets it, or belong to a league that is gone.
  // Both find no league and lead to the list, so a remembered id needs no tidying up.
  const league = leagueById(state.ui.leagueHubId);
  return league ? v47RenderLeagueDetail(league) : v47RenderLeagueList();
}
