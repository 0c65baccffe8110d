/** A league's season on its page: who leads, and the table. */
import { seasonFor, today } from '../core/clock';
import { onChange } from '../core/controls';
import { html, type Markup, personName } from '../core/markup';
import { showChoice } from '../data/choices';
import { nameOf, state } from '../data/document';
import type { Id, League } from '../data/records';
import { card, emptyState, field, fold, table } from '../page/kit';
import { placeMedal } from '../page/pictures/medal';
import { aggregateLeague, type LeagueStatRow, sortedLeagueRows } from './figures/league';
import { ALL } from './figures/scopes';
import { seasonLabel, seasonOptions, seasonsOf } from './figures/seasons';
import { bigFigure, type ValueFormat } from './parts';

/**
 * Merges the field into the `UiState` type and produces no code at run time. The field is
 * optional, so every reader must allow for its absence.
 */
declare module '../data/records' {
  interface UiState {
    /** The season chosen for each league; without one, the current season. */
    leagueStatsSeason?: Record<Id, string>;
  }
}

/**
 * Limits the table alone. The leader tiles look at all rows, so a tile can name a player who
 * stands below the twelfth place.
 */
const TABLE_LENGTH = 12;

/**
 * Narrows the figures to one season and one league, and leaves the two filters between them open.
 * Both exports below draw on it, so they share one order of players.
 */
const seasonRows = (season: string, leagueId: Id) => sortedLeagueRows(aggregateLeague(season, ALL, ALL, leagueId));

/**
 * Follows the current season and pays no heed to the one chosen in the statistics card. Fewer than
 * five rows are returned as they are.
 */
export const v47LeagueStandings = (leagueId: Id): LeagueStatRow[] =>
  seasonRows(seasonFor(today()).key, leagueId).slice(0, 5);

/**
 * Limited to numeric fields of a row, because `highest` subtracts them.
 */
type Figure = 'seasonPoints' | 'average' | 'totalMatchWins' | 'highestCheckout';

/**
 * `row` is undefined when nobody qualifies, for instance in a season without play; the tile then
 * says so and shows a dash in place of a number.
 */
const leaderTile = (label: string, row: LeagueStatRow | undefined, figure: Figure, format?: ValueFormat) => html`
  <div class="leader-tile">
    <span class="eyebrow">${label}</span>
    <strong>${row ? personName(nameOf(row.playerId)) : 'No result'}</strong>
    ${row ? bigFigure(row[figure], format) : html`<span class="big-figure">—</span>`}
  </div>`;

/** Of those who are level, the one who stands higher in the table. */
const highest = (rows: LeagueStatRow[], figure: Figure) => rows.toSorted((a, b) => b[figure] - a[figure])[0];

function leaders(rows: LeagueStatRow[]): Markup {
  // A player whose wins were all set by hand has no darts and thus no real average. Without this
  // filter such a row could fill the tile with 0.0 when nobody has thrown.
  const withDarts = rows.filter(row => row.totalDarts);
  return html`
    <div class="leader-tiles">
      ${leaderTile('Standings', rows[0], 'seasonPoints', { suffix: ' pts' })}
      ${leaderTile('3-dart avg', highest(withDarts, 'average'), 'average', { decimals: 1 })}
      ${leaderTile('Match wins', highest(rows, 'totalMatchWins'), 'totalMatchWins')}
      ${leaderTile('High checkout', highest(rows, 'highestCheckout'), 'highestCheckout')}
    </div>`;
}

/**
 * `place` counts from 0, so the first row asks for medal 1. With no darts the average is a dash,
 * and so is a checkout of 0; an average of 58.33 reads 58.3.
 */
const tableRow = (row: LeagueStatRow, place: number) => [
  html`<span class="standing">${placeMedal(place + 1)}${personName(nameOf(row.playerId))}</span>`,
  html`<strong>${row.seasonPoints}</strong>`,
  row.totalMatchWins,
  row.scores180,
  row.totalDarts ? row.average.toFixed(1) : '—',
  row.highestCheckout || '—',
];

const seasonTable = (rows: LeagueStatRow[]) =>
  table({
    label: 'League Statistics',
    kind: 'season-table',
    head: ['Player', 'Pts', 'Wins', '180s', '3DA', 'Checkout'],
    rows: rows.slice(0, TABLE_LENGTH).map(tableRow),
  });

/**
 * The seasons on offer come from all nights of this league, whatever their status, while the rows
 * follow the one season selected.
 */
export function v48LeagueStats({ id, name }: League): Markup {
  const seasons = seasonsOf(state.nights.filter(night => night.leagueId === id));
  // An empty choice, like a missing one, falls through to the current season.
  const season = state.ui.leagueStatsSeason?.[id] || seasonFor(today()).key;
  const rows = seasonRows(season, id);
  const select = html`<select data-v48-league-season="${id}">${seasonOptions(season, false, seasons)}</select>`;
  return card(
    {
      title: 'League Statistics',
      note: html`${personName(name)} · ${seasonLabel(season, seasons)}`,
      aside: field('Season', select),
      kind: 'league-statistics',
    },
    html`
      ${leaders(rows)}
      ${rows.length ? seasonTable(rows) : emptyState('No completed league results for this season.')}
      ${fold(
        'Team statistics',
        html`<p class="note small-print">Team/season membership is not persisted in the current model, so Vq will not invent team totals. This requirement is explicitly handed to 02.</p>`,
      )}
      <button type="button" class="quiet" data-v47-league-records="${id}">League Records</button>`,
  );
}

// Copies the choices of the other leagues before setting this one: with `{ one: '20252' }` stored,
// choosing `20261` for `two` keeps both. Without the spread, each choice would erase the rest.
onChange('data-v48-league-season', (leagueId, select) =>
  showChoice({ leagueStatsSeason: { ...state.ui.leagueStatsSeason, [leagueId]: (select as HTMLSelectElement).value } }),
);
