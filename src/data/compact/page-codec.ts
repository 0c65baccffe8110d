/**
 * The page's own compression, one character a byte. A tap changes a few places of a very long text, so the text is
 * stored in pieces, and only a piece that differs from those of the last save is compressed and proved anew.
 *
 * The form: its tag, a line with a checksum and the two sizes of every piece, and then the deflated pieces.
 */
import { deflateSync, gunzipSync, inflateSync, strFromU8, strToU8 } from 'fflate';
import { crc32 } from './checksum';

export const PIECES_TAG = 'VqPACK2\n';
/** The whole text as one gzip stream: read, but no longer written. */
export const WHOLE_TAG = 'VqPACK1\n';

export const UNREADABLE = 'Compressed app data could not be read; keep the recovery copy';
export const UNPROVED = 'Compressed storage verification failed';

/** Long enough to compress well, short enough to be compressed within a tap. */
const LONGEST_PIECE = 96 * 1024;
const SHORTEST_PIECE = 8 * 1024;
/** Pieces begin where a record does: there they are found again after the text before them has grown or shrunk. */
const RECORD_START = '{"';
const HEAD_LENGTH = 64;

export interface Piece {
  /** Always inflated, never cut from a document's text: a slice would keep that whole text in memory. */
  readonly text: string;
  /** The bytes of the text. */
  readonly size: number;
  readonly packed: string;
  readonly check: number;
}

/** One buffer for all pieces: finding new memory for each takes longer than inflating it. */
let buffer = new Uint8Array(0);

function inflated(packed: string, size: number): string {
  if (buffer.length < size) buffer = new Uint8Array(2 * size);
  return strFromU8(inflateSync(strToU8(packed, true), { out: buffer }));
}

function provedPiece(text: string): Piece {
  const plain = strToU8(text);
  const packed = strFromU8(deflateSync(plain, { level: 6 }), true);
  const piece = { text: inflated(packed, plain.length), size: plain.length, packed, check: crc32(packed) };
  if (piece.text !== text) throw new Error(UNPROVED);
  return piece;
}

function nextRecord(text: string, from: number): number {
  const start = text.indexOf(RECORD_START, from);
  return start < 0 ? text.length : start;
}

/** New text, in pieces of about the same length. */
function newPieces(text: string): Piece[] {
  const length = Math.ceil(text.length / Math.ceil(text.length / LONGEST_PIECE));
  const pieces: Piece[] = [];
  for (let start = 0; start < text.length; ) {
    const end = nextRecord(text, start + length);
    pieces.push(provedPiece(text.slice(start, end)));
    start = end;
  }
  return pieces;
}

/** Tells which of the known pieces stands, to the letter, at a place of the text. */
function pieceFinder(text: string, known: readonly Piece[]): (place: number) => Piece | undefined {
  const byHead = new Map<string, Piece[]>();
  for (const piece of known) {
    const head = piece.text.slice(0, HEAD_LENGTH);
    byHead.set(head, [...(byHead.get(head) ?? []), piece]);
  }
  // Comparing a slice is many times as fast as `startsWith`.
  return place =>
    byHead
      .get(text.slice(place, place + HEAD_LENGTH))
      ?.find(piece => text.slice(place, place + piece.text.length) === piece.text);
}

/** The text in proved pieces: the known ones wherever they still stand in it, new ones between them. */
export function cutIntoPieces(text: string, known: readonly Piece[]): Piece[] {
  const knownAt = pieceFinder(text, known);
  const pieces: Piece[] = [];
  for (let start = 0; start < text.length; ) {
    const same = knownAt(start);
    if (same) {
      pieces.push(same);
      start += same.text.length;
      continue;
    }
    // A short insertion takes the piece behind it along, or years of them would leave nothing but crumbs.
    let end = nextRecord(text, start + SHORTEST_PIECE);
    while (end < text.length && !knownAt(end)) end = nextRecord(text, end + 1);
    pieces.push(...newPieces(text.slice(start, end)));
    start = end;
  }
  return pieces;
}

/** Covers every byte, and the number, order and sizes of the pieces. */
const checksum = (pieces: readonly Pick<Piece, 'check' | 'size'>[]) =>
  crc32(pieces.map(({ check, size }) => `${check}:${size}`).join());

export function writePieces(pieces: readonly Piece[]): string {
  const contents = [checksum(pieces), ...pieces.map(({ packed, size }) => `${packed.length}:${size}`)];
  return [PIECES_TAG, contents.join(), '\n', ...pieces.map(piece => piece.packed)].join('');
}

/** The pieces of a form, still deflated; null when it is damaged. */
function checkedPieces(form: string) {
  let end = form.indexOf('\n', PIECES_TAG.length) + 1;
  const [sum, ...entries] = form.slice(PIECES_TAG.length, end).split(',');
  const stored = entries.map(entry => {
    const [length = 0, size = 0] = entry.split(':').map(Number);
    const packed = form.slice(end, end + length);
    end += length;
    return { packed, size, check: crc32(packed) };
  });
  return end === form.length && Number(sum) === checksum(stored) ? stored : null;
}

/** Tells that a form can be read, in a fraction of the time that reading it takes. */
export const hasSoundPieces = (form: string): boolean => form.startsWith(PIECES_TAG) && checkedPieces(form) !== null;

export function readPieces(form: string): Piece[] {
  const stored = checkedPieces(form);
  if (!stored) throw new Error(UNREADABLE);
  return stored.map(piece => ({ ...piece, text: inflated(piece.packed, piece.size) }));
}

export function readWhole(form: string): string {
  try {
    const bytes = strToU8(form.slice(WHOLE_TAG.length), true);
    const plain = gunzipSync(bytes);
    // The stream ends with the checksum and the length of its text, and `gunzipSync` does not look at the checksum.
    const check = new DataView(bytes.buffer).getUint32(bytes.length - 8, true);
    if (check !== crc32(strFromU8(plain, true))) throw new Error('The checksum differs.');
    return strFromU8(plain);
  } catch (cause) {
    throw new Error(UNREADABLE, { cause });
  }
}
