/** How the two large documents are stored when the device's storage is full, and read back. */
import { gunzipSync, gzipSync, strFromU8, strToU8 } from 'fflate';
import { neighbour } from '../core/neighbours';
import { isStateKey, isSyncKey } from './keys';
import { decodeSync, encodeSync } from './sync-codec';
import { decodeState, encodeState } from './undo-codec';

const NATIVE_TAG = 'VqGZIP1\n';
/** Compressed by the page itself, one character a byte. Never to be mistaken for the bridge's own form. */
const PAGE_TAG = 'VqPACK1\n';

const UNREADABLE = 'Compressed app data could not be read; keep the recovery copy';
const UNPROVED = 'Compressed storage verification failed';

function decompressNative(packed: string): string {
  const text = neighbour('VqNative')?.decompressStorage?.(packed);
  if (typeof text !== 'string') throw new Error(UNREADABLE);
  return text;
}

function decompressPage(packed: string): string {
  try {
    return strFromU8(gunzipSync(strToU8(packed, true)));
  } catch (cause) {
    throw new Error(UNREADABLE, { cause });
  }
}

const unpack = (text: string): string => {
  if (text.startsWith(NATIVE_TAG)) return decompressNative(text.slice(NATIVE_TAG.length));
  if (text.startsWith(PAGE_TAG)) return decompressPage(text.slice(PAGE_TAG.length));
  return text;
};

/** The plain text of a state document or of a side document, from any stored form. */
export const plainState = (text: string) => decodeState(unpack(text));
export const plainSync = (text: string) => decodeSync(unpack(text));

const proved = (candidate: string, text: string) => {
  if (unpack(candidate) !== text) throw new Error(UNPROVED);
  return candidate;
};

function packNative(text: string): string | null {
  const bridge = neighbour('VqNative');
  const packed = bridge?.compressStorage?.(text);
  if (typeof packed !== 'string' || !packed || NATIVE_TAG.length + packed.length >= text.length) return null;
  return proved(NATIVE_TAG + packed, text);
}

function packPage(text: string): string | null {
  const packed = PAGE_TAG + strFromU8(gzipSync(strToU8(text), { level: 6, mtime: 0 }), true);
  return packed.length < text.length ? proved(packed, text) : null;
}

/**
 * The compact forms of a text, dearest last, each proved to give the text back before it is offered.
 * The native compressor comes first: it spares the walk over a large undo tree.
 */
export function* compactForms(key: string, text: string): Generator<string> {
  const native = packNative(text);
  if (native) yield native;
  const own = isSyncKey(key) ? encodeSync(text) : encodeState(text);
  if (own !== text) yield own;
  const page = packPage(text);
  if (page) yield page;
}

export const hasCompactForms = (key: string) => isStateKey(key) || isSyncKey(key);

/** What a reader gets for the text stored under a key. */
export function plainText(key: string, stored: string | null): string | null {
  if (stored === null) return null;
  if (isStateKey(key)) return plainState(stored);
  if (isSyncKey(key)) return plainSync(stored);
  return stored;
}
