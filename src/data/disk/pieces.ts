/** Which pieces of a document have changed since they were last put on the disk. */
import type { Pieces } from '../document-text';

export interface KeptPieces {
  readonly pieces: Pieces;
  /** The number under which each piece is kept. */
  readonly order: readonly number[];
}

export interface PieceChanges {
  readonly now: KeptPieces;
  readonly changed: readonly (readonly [number: number, text: string])[];
  readonly dropped: readonly number[];
  readonly reordered: boolean;
}

type Parts = readonly string[];
const joined = (parts: Parts) => parts.join('');
/** A piece that was read from the disk is one part. */
const isSame = (one: Parts, other: Parts): boolean =>
  one.length === other.length ? one.every((part, place) => part === other[place]) : joined(one) === joined(other);

/** How many pieces are the same from the start on. */
function sameHead(pieces: Pieces, before: Pieces): number {
  const most = Math.min(pieces.length, before.length);
  let same = 0;
  while (same < most && isSame(pieces[same]!, before[same]!)) same += 1;
  return same;
}

/** How many are the same up to the end, of those behind the head. */
function sameTail(pieces: Pieces, before: Pieces, head: number): number {
  const most = Math.min(pieces.length, before.length) - head;
  let same = 0;
  while (same < most && isSame(pieces.at(-1 - same)!, before.at(-1 - same)!)) same += 1;
  return same;
}

const NOTHING: KeptPieces = { pieces: [], order: [] };

export function comparePieces({ pieces: before, order: numbers }: KeptPieces = NOTHING, pieces: Pieces): PieceChanges {
  const head = sameHead(pieces, before);
  const tail = sameTail(pieces, before, head);
  const old = { pieces: before.slice(head, before.length - tail), numbers: numbers.slice(head, numbers.length - tail) };
  const fresh = pieces.slice(head, pieces.length - tail);
  const withOrder = (between: readonly number[]): KeptPieces => ({
    pieces,
    order: [...numbers.slice(0, head), ...between, ...numbers.slice(numbers.length - tail)],
  });

  if (fresh.length === old.pieces.length) {
    const changed = fresh.flatMap((parts, place) =>
      isSame(parts, old.pieces[place]!) ? [] : [[old.numbers[place]!, joined(parts)] as const],
    );
    return { now: withOrder(old.numbers), changed, dropped: [], reordered: false };
  }

  // A record has come or gone: the others are found again wherever they stand now.
  const known = new Map(old.pieces.map((parts, place) => [joined(parts), old.numbers[place]!]));
  const dropped = new Set(old.numbers);
  let last = numbers.reduce((most, number) => Math.max(most, number), 0);
  const changed: [number, string][] = [];
  const between = fresh.map(parts => {
    const text = joined(parts);
    const number = known.get(text);
    if (number !== undefined && dropped.delete(number)) return number;
    last += 1;
    changed.push([last, text]);
    return last;
  });
  return { now: withOrder(between), changed, dropped: [...dropped], reordered: true };
}
