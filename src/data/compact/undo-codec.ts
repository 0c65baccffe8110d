/**
 * The compact form of the state document. Every scoring engine keeps undo snapshots, and each snapshot repeats the
 * beginning of the engine's live log; here the repeated beginnings are left out and pointed at.
 */
import { clone, isRecord, type JsonRecord } from '../../core/json';
import { follow, LARGEST_TEXT, MOST_REFS, type Path, type Place, pathKey, wholeNumber } from './paths';

export const UNDO_TAG = 'VqUNDO1\n';
export const UNDO_FORMAT = 'vq-undo-prefix-v1';

const LOGS = ['events', 'visits'] as const;
const TOO_LARGE = 'Expanded recovery state exceeds safe size';
const CACHE_ENTRIES = 32;
const CACHE_CHARACTERS = 8 * 1024 * 1024;

interface UndoRef {
  path: Path;
  source: Path;
  length: number;
}
interface Engine extends JsonRecord {
  undoStack: unknown[];
}

const isStateShaped = (value: unknown): value is JsonRecord =>
  isRecord(value) && Array.isArray(value.players) && Array.isArray(value.nights);
const isEngine = (value: unknown): value is Engine => isRecord(value) && Array.isArray(value.undoStack);

/** The snapshots of one engine whose log is the beginning of the live log. */
function repeatedLogs(engine: Engine): UndoRef[] {
  const refs: UndoRef[] = [];
  for (const log of LOGS) {
    const live = engine[log];
    if (!Array.isArray(live)) continue;
    const texts = live.map(entry => JSON.stringify(entry));
    engine.undoStack.forEach((snapshot, index) => {
      const kept = isRecord(snapshot) ? snapshot[log] : null;
      if (!Array.isArray(kept) || !kept.length || kept.length > live.length) return;
      if (kept.every((entry, place) => JSON.stringify(entry) === texts[place])) {
        refs.push({ path: ['undoStack', index, log], source: [log], length: kept.length });
      }
    });
  }
  return refs;
}

const emptyAt = (root: unknown, refs: UndoRef[]) => {
  for (const { path } of refs) {
    const { parent, step } = follow(root, path);
    parent[step] = [];
  }
};

const within = (path: Path, refs: UndoRef[]): UndoRef[] =>
  refs.map(ref => ({ path: [...path, ...ref.path], source: [...path, ...ref.source], length: ref.length }));

const envelope = (state: unknown, refs: UndoRef[]) =>
  UNDO_TAG + JSON.stringify({ vqStorageFormat: UNDO_FORMAT, state, refs });

/** Proved compactions by the engine's whole text, so that an unchanged old match is worked out once. */
const proved = new Map<string, { refs: UndoRef[]; characters: number }>();
let provedCharacters = 0;

function remember(text: string, refs: UndoRef[], characters: number): void {
  if (characters > CACHE_CHARACTERS) return;
  proved.set(text, { refs, characters });
  provedCharacters += characters;
  while (proved.size > CACHE_ENTRIES || provedCharacters > CACHE_CHARACTERS) {
    const [oldest, entry] = proved.entries().next().value!;
    proved.delete(oldest);
    provedCharacters -= entry.characters;
  }
}

/** Compacts the engine in place and tells what was left out of it. */
function compactEngine(engine: Engine): UndoRef[] {
  const text = JSON.stringify(engine);
  const known = proved.get(text);
  if (known) {
    proved.delete(text);
    proved.set(text, known);
    emptyAt(engine, known.refs);
    return known.refs;
  }
  const refs = repeatedLogs(engine);
  emptyAt(engine, refs);
  if (refs.length) {
    const proof = envelope({ players: [], nights: [engine] }, within(['nights', 0], refs));
    if (decodeState(proof) !== `{"players":[],"nights":[${text}]}`) {
      throw new Error('Vq undo storage verification failed');
    }
  }
  remember(text, refs, text.length + JSON.stringify(engine).length);
  return refs;
}

function compactAll(value: unknown, path: Path, found: UndoRef[]): void {
  if (value === null || typeof value !== 'object') return;
  if (isEngine(value)) {
    const refs = compactEngine(value);
    for (const ref of within(path, refs)) found.push(ref);
    if (refs.length) return;
  }
  const list = Array.isArray(value);
  for (const step of Object.keys(value)) {
    compactAll((value as JsonRecord)[step], [...path, list ? Number(step) : step], found);
  }
}

/** The compact form of a state document's text, or the text itself when there is none that is shorter. */
export function encodeState(text: string): string {
  if (text.length > LARGEST_TEXT) return text;
  let state: unknown;
  try {
    state = JSON.parse(text);
  } catch {
    return text;
  }
  // Only text as JSON is written here comes back to the letter.
  if (!isStateShaped(state) || JSON.stringify(state) !== text) return text;
  const refs: UndoRef[] = [];
  compactAll(state, [], refs);
  if (!refs.length || refs.length > MOST_REFS || text.length + 2 * refs.length > LARGEST_TEXT) return text;
  const compact = envelope(state, refs);
  return compact.length < text.length ? compact : text;
}

const hasJust = (record: JsonRecord, members: string[]) =>
  Object.keys(record).length === members.length && members.every(member => Object.hasOwn(record, member));

function checkRef(state: unknown, ref: unknown, used: Set<string>): { target: Place; source: unknown[]; ref: UndoRef } {
  if (!isRecord(ref) || !hasJust(ref, ['length', 'path', 'source']) || !wholeNumber(ref.length)) {
    throw new Error('Invalid undo prefix');
  }
  const target = follow(state, ref.path);
  const source = follow(state, ref.source).value;
  const path = ref.path as Path;
  const key = pathKey(path);
  const emptyTarget = Array.isArray(target.value) && !target.value.length;
  if (used.has(key) || !emptyTarget || !Array.isArray(source) || ref.length > source.length) {
    throw new Error('Invalid undo prefix data');
  }
  used.add(key);
  const [stack, index, log] = path.slice(-3);
  const own = pathKey([...path.slice(0, -3), log!]) === pathKey(ref.source as Path);
  if (!LOGS.includes(log as 'events') || !wholeNumber(index) || stack !== 'undoStack' || !own) {
    throw new Error('Invalid undo prefix scope');
  }
  return { target, source, ref: ref as unknown as UndoRef };
}

/** The plain text of a state document, whichever form it was stored in. */
export function decodeState(text: string): string {
  if (!text.startsWith(UNDO_TAG)) return text;
  const body: unknown = JSON.parse(text.slice(UNDO_TAG.length));
  if (!isRecord(body) || body.vqStorageFormat !== UNDO_FORMAT) throw new Error('Unsupported Vq storage format');
  const { state, refs } = body;
  if (!hasJust(body, ['vqStorageFormat', 'state', 'refs']) || !isStateShaped(state) || !Array.isArray(refs)) {
    throw new Error('Invalid Vq compact state');
  }
  if (refs.length > MOST_REFS) throw new Error('Too many undo references');

  const used = new Set<string>();
  const checked = refs.map(ref => checkRef(state, ref, used));
  let repeated = 0;
  for (const { source, ref } of checked) {
    if (used.has(pathKey(ref.source))) throw new Error('Undo source overlaps a destination');
    repeated += JSON.stringify(source.slice(0, ref.length)).length;
    if (repeated > LARGEST_TEXT) throw new Error(TOO_LARGE);
  }
  for (const { target, source, ref } of checked) target.parent[target.step] = clone(source.slice(0, ref.length));
  // A start waits for this, so a season is turned into text only once.
  const plain = JSON.stringify(state);
  // Every repeated log has taken the place of an empty list.
  if (plain.length + 2 * refs.length > LARGEST_TEXT) throw new Error(TOO_LARGE);
  return plain;
}
