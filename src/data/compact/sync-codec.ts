/** The compact form of the sync side document: long values that occur more than once are kept once. */
import { clone, isRecord, type JsonRecord } from '../../core/json';
import { follow, LARGEST_TEXT, MOST_REFS, type Path, type Place, pathKey, wholeNumber } from './paths';

export const SYNC_TAG = 'VqSYNC1\n';
const SHORTEST_SHARED = 128;

interface SyncRef {
  path: Path;
  index: number;
}

/** The JSON text of a value that is long enough to be shared, else null. */
function sharedText(value: unknown): string | null {
  if (value === null || (typeof value !== 'object' && typeof value !== 'string')) return null;
  const text = JSON.stringify(value);
  return text.length >= SHORTEST_SHARED ? text : null;
}

function countTexts(value: unknown, counts: Map<string, number>): void {
  const text = sharedText(value);
  if (text) counts.set(text, (counts.get(text) ?? 0) + 1);
  if (value !== null && typeof value === 'object') for (const part of Object.values(value)) countTexts(part, counts);
}

/** Puts null in the place of every repeated value; `shared` numbers them by their text. */
function pack(parent: object, path: Path, counts: Map<string, number>, shared: Map<string, number>, refs: SyncRef[]) {
  const list = Array.isArray(parent);
  for (const step of Object.keys(parent)) {
    const here = [...path, list ? Number(step) : step];
    const value = (parent as JsonRecord)[step];
    const text = sharedText(value);
    if (text && counts.get(text)! > 1) {
      if (!shared.has(text)) shared.set(text, shared.size);
      refs.push({ path: here, index: shared.get(text)! });
      (parent as JsonRecord)[step] = null;
    } else if (value !== null && typeof value === 'object') {
      pack(value, here, counts, shared, refs);
    }
  }
}

/** The compact form of a side document's text, or the text itself when there is none that is shorter. */
export function encodeSync(text: string): string {
  if (text.length > LARGEST_TEXT) return text;
  const state: unknown = JSON.parse(text);
  if (!isRecord(state) || !Array.isArray(state.queue) || state.entities === undefined) return text;
  const counts = new Map<string, number>();
  countTexts(state, counts);
  const shared = new Map<string, number>();
  const refs: SyncRef[] = [];
  pack(state, [], counts, shared, refs);
  const values = [...shared.keys()].join(',');
  const compact = `${SYNC_TAG}{"format":1,"state":${JSON.stringify(state)},"values":[${values}],"refs":${JSON.stringify(refs)}}`;
  if (compact.length >= text.length) return text;
  if (decodeSync(compact) !== text) throw new Error('Sync storage verification failed');
  return compact;
}

/** The plain text of a side document, whichever form it was stored in. */
export function decodeSync(text: string): string {
  if (!text.startsWith(SYNC_TAG)) return text;
  const body: unknown = JSON.parse(text.slice(SYNC_TAG.length));
  if (!isRecord(body)) throw new Error('Invalid compact sync data');
  const { format, state, values, refs } = body;
  if (format !== 1 || !isRecord(state) || !Array.isArray(values) || !Array.isArray(refs) || refs.length > MOST_REFS) {
    throw new Error('Invalid compact sync data');
  }

  const used = new Set<string>();
  const lengths = values.map(value => JSON.stringify(value).length);
  let size = JSON.stringify(state).length;
  const places = refs.map((ref): [Place, unknown] => {
    const sound = isRecord(ref) && Array.isArray(ref.path) && ref.path.length > 0;
    if (!sound || !wholeNumber(ref.index) || ref.index >= values.length) throw new Error('Invalid sync reference');
    const place = follow(state, ref.path);
    if (place.value !== null) throw new Error('Invalid sync reference');
    const key = pathKey(ref.path as Path);
    if (used.has(key)) throw new Error('Duplicate sync reference');
    used.add(key);
    size += lengths[ref.index]!;
    if (size > LARGEST_TEXT) throw new Error('Expanded sync state exceeds safe size');
    return [place, values[ref.index]];
  });
  for (const [{ parent, step }, value] of places) parent[step] = clone(value);
  return JSON.stringify(state);
}
