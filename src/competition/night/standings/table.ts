/** Standings as a table: live rows, or frozen ones of any age. */
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { StandingsRow } from '../../../domain/nights/records';
import { badge, table } from '../../../page/kit';

export const NO_RESULTS = 'No completed result has affected the standings yet.';

/** Older nights lack some of the counts. */
type Row = Partial<StandingsRow> & Pick<StandingsRow, 'playerId'>;
type Column = readonly [heading: MarkupPart, value: (row: Row) => MarkupPart];

export const signed = (difference: number): string => (difference > 0 ? `+${difference}` : String(difference));

const RESULT_COLUMNS: Column[] = [
  ['MP', row => row.matchesPlayed ?? (row.totalMatchWins ?? 0) + (row.losses ?? 0)],
  [html`<strong>W</strong>`, row => html`<strong>${row.totalMatchWins ?? 0}</strong>`],
  ['L', row => row.losses ?? 0],
  ['LF', row => row.legsWon ?? 0],
  ['LA', row => row.legsAgainst ?? 0],
  ['+/-', row => signed(row.legDifference ?? (row.legsWon ?? 0) - (row.legsAgainst ?? 0))],
];
const SCORE_COLUMNS: Column[] = [
  ['100', row => row.scores100 ?? 0],
  ['140', row => row.scores140 ?? 0],
  ['180', row => row.scores180 ?? 0],
  ['CO 60+', row => row.checkout60 ?? 0],
];

function stageColumns(rows: readonly Row[], always: readonly number[]): Column[] {
  const won = rows.flatMap(row => Object.keys(row.stageWins ?? {}).map(Number));
  return [...new Set([...always, ...won])]
    .sort((a, b) => a - b)
    .map(stage => [`S${stage}`, row => row.stageWins?.[stage] ?? row[`stage${stage}Wins` as 'stage1Wins'] ?? 0]);
}

const playerCell = (row: Row, placed: boolean) => html`
  <span class="standing">
    ${placed && html`<span class="place${row.sharedPlacement === 1 && Boolean(row.totalMatchWins) && ' first'}">${row.sharedPlacement}</span>`}
    <span class="standing-name">${personName(nameOf(row.playerId))} ${row.tied && badge('Tied')}</span>
  </span>`;

function tableOf(rows: readonly Row[], columns: Column[], placed: boolean): Markup {
  return table({
    label: 'Standings — swipe left or right to see all columns',
    kind: 'standings',
    head: ['Player', 'Pos', ...columns.map(([heading]) => heading)],
    rows: rows.map(row => [playerCell(row, placed), row.sharedPlacement, ...columns.map(([, value]) => value(row))]),
  });
}

export function standingsTable(rows: readonly Row[]): Markup {
  const firstStages = rows.some(row => row.stage1Wins !== undefined) ? [1, 2, 3] : [];
  return html`
    ${tableOf(rows, [...stageColumns(rows, firstStages), ...RESULT_COLUMNS, ...SCORE_COLUMNS], true)}
    <p class="note small-print">MP = matches played · LF/LA = legs for/against · +/- = leg difference. Ranking remains based on the League's existing win rules; leg difference is shown for live context.</p>`;
}

/** Wins and legs only. */
export const shortStandingsTable = (rows: readonly Row[]): Markup =>
  tableOf(rows, [...stageColumns(rows, []), ...RESULT_COLUMNS], false);
