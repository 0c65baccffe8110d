/** Standings as a table: live rows, or frozen ones of any age. */
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { StandingsRow } from '../../../domain/nights/records';
import { badge, table } from '../../../page/kit';

export const NO_RESULTS = 'No completed result has affected the standings yet.';

/** Older nights lack some of the counts. */
type Row = Partial<StandingsRow> & Pick<StandingsRow, 'playerId'>;
/**
 * Each cell comes straight from its row through `value`, so a getter has to deal with counts the
 * row lacks. A column without `kind` is an ordinary visible one.
 */
interface Column {
  heading: MarkupPart;
  value(row: Row): MarkupPart;
  /** `leads`: a place is decided by it, so it is read first. `unseen`: the same stands elsewhere in the row. */
  kind?: 'leads' | 'unseen';
}

/**
 * Only a gain needs its sign added: 5 gives "+5", 0 gives "0", and -3 already carries its minus.
 */
export const signed = (difference: number): string => (difference > 0 ? `+${difference}` : String(difference));

/**
 * Unseen because `playerCell` already prints the same place beside the name.
 */
const POSITION: Column = { heading: 'Pos', value: row => row.sharedPlacement, kind: 'unseen' };
/**
 * A missing figure is rebuilt from its neighbours: without `matchesPlayed`, 3 wins and 2 losses
 * give 5; without `legDifference`, 7 legs won and 9 against give -2. A stored 0 is kept, since
 * `??` passes over only null and undefined.
 */
const RESULT_COLUMNS: Column[] = [
  { heading: 'MP', value: row => row.matchesPlayed ?? (row.totalMatchWins ?? 0) + (row.losses ?? 0) },
  {
    heading: html`<strong>W</strong>`,
    value: row => html`<strong>${row.totalMatchWins ?? 0}</strong>`,
    kind: 'leads',
  },
  { heading: 'L', value: row => row.losses ?? 0, kind: 'leads' },
  { heading: 'LF', value: row => row.legsWon ?? 0 },
  { heading: 'LA', value: row => row.legsAgainst ?? 0 },
  { heading: '+/-', value: row => signed(row.legDifference ?? (row.legsWon ?? 0) - (row.legsAgainst ?? 0)) },
];
const SCORE_COLUMNS: Column[] = [
  { heading: '100', value: row => row.scores100 ?? 0 },
  { heading: '140', value: row => row.scores140 ?? 0 },
  { heading: '180', value: row => row.scores180 ?? 0 },
  { heading: 'CO 60+', value: row => row.checkout60 ?? 0 },
];

/** They say something only when several stages have winners. */
function stageColumns(rows: readonly Row[], always: readonly number[]): Column[] {
  // Object keys are strings, so they become numbers before repeats are dropped. A key counts
  // whatever stands under it, even 0.
  const won = new Set(rows.flatMap(row => Object.keys(row.stageWins ?? {}).map(Number)));
  // With `always` as 1, 2, 3 and wins recorded for stages 2 and 4, the columns are S1 to S4, of
  // which S2 and S4 are seen. With wins in stage 2 alone, all are unseen.
  return [...new Set([...always, ...won])]
    .sort((a, b) => a - b)
    .map(stage => ({
      heading: `S${stage}`,
      // The map by stage comes first, then a flat field such as `stage2Wins`, then 0. The cast is
      // for the type checker only; the name holds the real stage number.
      value: row => row.stageWins?.[stage] ?? row[`stage${stage}Wins` as 'stage1Wins'] ?? 0,
      kind: won.size > 1 && won.has(stage) ? undefined : 'unseen',
    }));
}

/**
 * Place 1 is marked as first only with a match win, so players who share it before any win do not
 * stand out.
 */
const playerCell = (row: Row): Markup => html`
  <span class="standing">
    <span class="place${row.sharedPlacement === 1 && Boolean(row.totalMatchWins) && ' first'}">${row.sharedPlacement}</span>
    <span class="standing-name">${personName(nameOf(row.playerId))} ${row.tied && badge('Tied')}</span>
  </span>`;

/** All names have one size, which the longest sets. */
function sizesFor(rows: readonly Row[], columns: readonly Column[]): Markup {
  // Without rows this is empty, and the 1 given to `Math.max` keeps `--letters` from becoming
  // -Infinity.
  const names = rows.map(row => nameOf(row.playerId));
  // The 1 taken off is the player column, which has no `kind` and so passes the filter. A short
  // table without stage columns gives 7 - 1 = 6.
  const figures = columns.filter(({ kind }) => kind !== 'unseen').length - 1;
  return html`style="--figures:${figures};--letters:${Math.max(1, ...names.map(name => name.length))}"`;
}

function tableOf(rows: readonly Row[], others: readonly Column[]): Markup {
  // Headings, cells and kinds are all mapped from this one list, which keeps them aligned.
  const columns: readonly Column[] = [{ heading: 'Player', value: playerCell }, POSITION, ...others];
  return table({
    label: 'Standings — swipe left or right to see all columns',
    kind: 'standings',
    marks: sizesFor(rows, columns),
    head: columns.map(({ heading }) => heading),
    rows: rows.map(row => columns.map(({ value }) => value(row))),
    columns: columns.map(({ kind }) => kind),
    relaid: true,
  });
}

export function standingsTable(rows: readonly Row[]): Markup {
  // One row with `stage1Wins` brings S1 to S3 for the whole table; rows without such counts show 0
  // there.
  const firstStages = rows.some(row => row.stage1Wins !== undefined) ? [1, 2, 3] : [];
  return html`
    ${tableOf(rows, [...stageColumns(rows, firstStages), ...RESULT_COLUMNS, ...SCORE_COLUMNS])}
    <p class="note small-print">MP = matches played · LF/LA = legs for/against · +/- = leg difference. Ranking remains based on the League's existing win rules; leg difference is shown for live context.</p>`;
}

/** Wins and legs only. */
export const shortStandingsTable = (rows: readonly Row[]): Markup =>
  tableOf(rows, [...stageColumns(rows, []), ...RESULT_COLUMNS]);
