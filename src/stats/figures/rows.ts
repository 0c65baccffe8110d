import { state } from '../../data/document';
import type { PlayerId } from '../../data/records';

/** Rows that are made when they are first asked for, and listed in that order. */
export class Rows<Row> {
  readonly #rows = new Map<string, Row>();
  readonly #empty: (key: string) => Row;

  constructor(empty: (key: string) => Row) {
    this.#empty = empty;
  }

  of(key: string): Row {
    const row = this.#rows.get(key) ?? this.#empty(key);
    this.#rows.set(key, row);
    return row;
  }

  list(): Row[] {
    return [...this.#rows.values()];
  }
}

/** Those who have left the roster come last. */
export function inRosterOrder<Row extends { playerId: PlayerId }>(rows: Row[]): Row[] {
  if (rows.length < 2) return rows;
  const places = new Map(state.players.map(({ id }, place) => [id, place]));
  const placeOf = ({ playerId }: Row) => places.get(playerId) ?? places.size;
  return rows.sort((a, b) => placeOf(a) - placeOf(b));
}
