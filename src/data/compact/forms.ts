/** How the two large documents are stored when the device's storage is full, and read back. */
import { neighbour } from '../../core/neighbours';
import { isRosterJournalKey, isStateKey, isSyncKey } from '../keys';
import {
  cutIntoPieces,
  PIECES_TAG,
  type Piece,
  readPieces,
  readWhole,
  UNPROVED,
  UNREADABLE,
  WHOLE_TAG,
  writePieces,
} from './page-codec';
import { decodeSync, encodeSync } from './sync-codec';
import { decodeState, encodeState } from './undo-codec';

const NATIVE_TAG = 'VqGZIP1\n';

/** The characters that a browser keeps for a page in all. */
const WHOLE_STORAGE = 5 * 1024 * 1024;

/** By key, the pieces last written or read. They are used again only where they equal the new text. */
const knownPieces = new Map<string, Piece[]>();

/** By key, the length from which neither a text nor its envelope fits in any storage. Finding that out is slow. */
const hopelessFrom = new Map<string, number>();
/** A document shrinks a little whenever undo snapshots are dropped; only losing a tenth is worth another try. */
const giveUp = (key: string, text: string) => hopelessFrom.set(key, Math.max(WHOLE_STORAGE, text.length * 0.9));

/**
 * A side document holds a copy of every result, a roster journal both documents twice. Left plain, they would take the
 * room that keeps a dart's save quick.
 */
export const LONGEST_PLAIN_COPY = 1_000_000;
const holdsCopies = (key: string) => isSyncKey(key) || isRosterJournalKey(key);

export const needsCompression = (key: string, text: string) =>
  text.length >= (holdsCopies(key) ? LONGEST_PLAIN_COPY : (hopelessFrom.get(key) ?? Number.POSITIVE_INFINITY));

function unpackNative(form: string): string {
  const text = neighbour('VqNative')?.decompressStorage?.(form.slice(NATIVE_TAG.length));
  if (typeof text !== 'string') throw new Error(UNREADABLE);
  return text;
}

/** What is read also tells the next save where the last one stood. */
function unpackPieces(key: string, form: string): string {
  const pieces = readPieces(form);
  const text = pieces.map(piece => piece.text).join('');
  knownPieces.set(key, pieces);
  if (text.length > WHOLE_STORAGE) giveUp(key, text);
  return text;
}

function unpack(key: string, stored: string): string {
  if (stored.startsWith(NATIVE_TAG)) return unpackNative(stored);
  if (stored.startsWith(PIECES_TAG)) return unpackPieces(key, stored);
  if (stored.startsWith(WHOLE_TAG)) return readWhole(stored);
  return stored;
}

function packNative(text: string): string | null {
  const packed = neighbour('VqNative')?.compressStorage?.(text);
  if (typeof packed !== 'string' || !packed || NATIVE_TAG.length + packed.length >= text.length) return null;
  const form = NATIVE_TAG + packed;
  if (unpackNative(form) !== text) throw new Error(UNPROVED);
  return form;
}

function packPieces(key: string, text: string): string {
  const pieces = cutIntoPieces(text, knownPieces.get(key) ?? []);
  // A long journal is written once, and its pieces would only fill the memory.
  if (!isRosterJournalKey(key)) knownPieces.set(key, pieces);
  return writePieces(pieces);
}

/**
 * The compact forms of a text, each proved to give the text back, and each made only when the one before did not do.
 * The native compressor comes first: it spares the walk over a large undo tree.
 */
export function* compactForms(key: string, text: string): Generator<string> {
  const native = packNative(text);
  if (native) yield native;
  if (hasCompactForms(key) && !needsCompression(key, text)) {
    const envelope = isSyncKey(key) ? encodeSync(text) : encodeState(text);
    if (envelope !== text) yield envelope;
    if (envelope.length > WHOLE_STORAGE) giveUp(key, text);
  }
  const page = packPieces(key, text);
  if (page.length < text.length) yield page;
}

export const hasCompactForms = (key: string) => isStateKey(key) || isSyncKey(key);

/** Whether a stored text is as short as it can be made. */
export const isCompressed = (stored: string) => [NATIVE_TAG, PIECES_TAG, WHOLE_TAG].some(tag => stored.startsWith(tag));

/** What a reader gets for the text stored under a key. */
export function plainText(key: string, stored: string | null): string | null {
  if (stored === null) return null;
  if (isStateKey(key)) return decodeState(unpack(key, stored));
  if (isSyncKey(key)) return decodeSync(unpack(key, stored));
  return isRosterJournalKey(key) ? unpack(key, stored) : stored;
}
