/** Who holds the best value. A tie is never broken. */
import type { PlayerId } from '../../data/records';

export type Direction = 'max' | 'min';

interface OfPlayer {
  playerId: PlayerId;
}

export interface RecordResult<Row extends OfPlayer = OfPlayer> {
  value: number;
  /** Every row that holds the value. */
  leaders: Row[];
  playerIds: PlayerId[];
}

/** Without a rule of who is `eligible`, a leader needs a value above 0. */
export function leaderResult<Row extends OfPlayer>(
  rows: readonly Row[],
  field: keyof Row,
  direction: Direction = 'max',
  eligible: (row: Row) => boolean = row => Number(row[field]) > 0,
): RecordResult<Row> | null {
  // Null is no value, though as a number it reads 0.
  const figure = (row: Row) => Number(row[field] ?? Number.NaN);
  const candidates = rows.filter(row => Number.isFinite(figure(row)) && eligible(row));
  if (!candidates.length) return null;
  const value = candidates.map(figure).reduce((best, next) => Math[direction](best, next));
  const leaders = candidates.filter(row => figure(row) === value);
  return { value, leaders, playerIds: [...new Set(leaders.map(row => row.playerId))] };
}

export const bestPerformance = <Row extends OfPlayer & { value: number }>(
  rows: readonly Row[],
  direction: Direction = 'max',
): RecordResult<Row> | null => leaderResult(rows, 'value', direction, () => true);
