/**
 * The page's storage, once more on the disk. Whatever the page writes under any key is put here too, and a document as
 * soon as it has changed: `localStorage` gets a long one only when play rests. All writes of one task arrive together.
 */
import type { Pieces } from '../document-text';
import { answerOf, type Kept, MOMENT, noteSeen, ORDER, partsOf, type Tables, WHOLE, writing } from './database';
import { fingerprint } from './fingerprint';
import { comparePieces, type KeptPieces, type PieceChanges } from './pieces';

/** What one task has written. */
interface Batch {
  /** By key, what `localStorage` has been given. */
  readonly texts: Map<string, string | null>;
  readonly documents: Map<string, Pieces>;
}
const emptyBatch = (): Batch => ({ texts: new Map(), documents: new Map() });

export const disk = {
  /** None until it has answered, and when it refuses. */
  database: null as IDBDatabase | null,
  /** Counts the transactions of all copies of the page. */
  moment: 0,
  keys: new Map<string, Kept>(),
  pieces: new Map<string, KeptPieces>(),
  batch: emptyBatch(),
  written: Promise.resolve(),
};

export const diskPlaces = {
  /** The keys whose text the page holds in memory, so that another copy's write makes this one outdated. */
  held: (): readonly string[] => [],
  overtaken() {},
  refused() {},
  stored(_keys: readonly string[]) {},
};

export const takesWrites = (): boolean => disk.database !== null;

/** A database that has stopped answering must not keep a result on this device. */
const PATIENCE = 20_000;

/** Resolves when everything written so far is on the disk, or can only be in `localStorage`. */
export async function onDisk(): Promise<void> {
  await Promise.resolve();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<void>(resolve => {
    timer = setTimeout(resolve, PATIENCE);
  });
  await Promise.race([disk.written, late]);
  clearTimeout(timer);
}

/** From now on `localStorage` alone has to do. */
export function refuseDisk(): void {
  disk.database = null;
  disk.batch = emptyBatch();
  diskPlaces.refused();
}

const NEW: Kept = { at: -1, since: -1, stored: null, storedAt: -1 };

export const shapeOf = (pieces: Pieces) =>
  fingerprint(pieces.map(parts => parts.reduce((sum, part) => sum + part.length, 0)).join());

/** One write to one key, as it will be made when its moment is known. */
interface Change {
  readonly key: string;
  /** Of the text that `localStorage` has been given. */
  readonly print?: string | null;
  /** Answers what is new about the key; null when the disk has it all. */
  put(tables: Tables, moment: number, before: Kept): Partial<Kept> | null;
}

function documentChange(key: string, pieces: Pieces): Change | null {
  const before = disk.pieces.get(key);
  const changes = comparePieces(before, pieces);
  if (before && !changes.changed.length && !changes.reordered) return null;
  disk.pieces.set(key, changes.now);
  return {
    key,
    put(tables, at) {
      putPieces(tables, key, changes, !before);
      return { at, shape: shapeOf(pieces) };
    },
  };
}

function putPieces({ texts }: Tables, key: string, { now, changed, dropped, reordered }: PieceChanges, anew: boolean) {
  if (anew) texts.delete(partsOf(key));
  for (const number of dropped) texts.delete([key, number]);
  for (const [number, text] of changed) texts.put(text, [key, number]);
  if (reordered || anew) texts.put(now.order, [key, ORDER]);
}

/** `isForm` when the text is that of a document, which is kept in pieces; `isNew` when these have changed with it. */
function textChange(key: string, text: string | null, isForm: boolean, isNew: boolean): Change {
  const stored = text === null ? null : fingerprint(text);
  const keepsForm = isForm === disk.pieces.has(key);
  if (!isForm) disk.pieces.delete(key);
  return {
    key,
    print: stored,
    put(tables, storedAt, before) {
      if (!isNew && stored === before.stored && before.at === before.storedAt && keepsForm) return null;
      if (isForm) return { stored, storedAt };
      tables.texts.delete(partsOf(key));
      if (text !== null) tables.texts.put(text, [key, WHOLE]);
      return { at: storedAt, stored, storedAt, shape: undefined };
    },
  };
}

/** Answers the keys of which the disk did not have it all. */
function putChanges(tables: Tables, changes: readonly Change[], moment: number): Set<string> {
  disk.moment = moment;
  const changed = new Set<string>();
  for (const { key, print, put } of changes) {
    const before = disk.keys.get(key) ?? NEW;
    const news = put(tables, moment, before);
    if (!news) continue;
    const hadText = before.stored !== null || before.shape !== undefined;
    const kept = { ...before, since: hadText ? before.since : moment, ...news };
    disk.keys.set(key, kept);
    tables.keys.put(kept, key);
    if (print) noteSeen(tables, key, print, moment);
    changed.add(key);
  }
  tables.facts.put(moment, MOMENT);
  return changed;
}

/** Changes on their way: a transaction that the database has not finished. */
interface Passage {
  /** Of one task, or when the page ends of several, in their order. */
  readonly tasks: readonly (readonly Change[])[];
  transaction?: IDBTransaction;
  /** What was known before it. */
  keys?: Map<string, Kept>;
  /** Another copy of the page has changed what this one holds in memory; nothing is put then. */
  overtaken?: boolean;
  /** The keys that hold something new by it, and not only that `localStorage` has been given it, too. */
  readonly news: Set<string>;
}
const passages = new Set<Passage>();

/** When the page ends, the database drops what it has not finished, and whatever waits behind that. Answers all of it. */
function takeBackUnfinished(): (readonly Change[])[] {
  return [...passages].flatMap(passage => {
    try {
      passage.transaction!.abort();
      passages.delete(passage);
      disk.keys = passage.keys ?? disk.keys;
    } catch {
      // It is being finished, also without the page.
    }
    return passage.tasks;
  });
}

function put(passage: Passage, tables: Tables, moment: number): void {
  for (const [place, changes] of passage.tasks.entries()) {
    const changed = putChanges(tables, changes, moment + place);
    for (const key of changed) if (disk.keys.get(key)!.at === moment + place) passage.news.add(key);
  }
}

/** For a page that ends before the database could tell it anything. */
function putUnasked(passage: Passage, tables: Tables): void {
  put(passage, tables, disk.moment + 1);
  passage.transaction!.commit();
}

/** Another copy of the page may have written since, and what this one wrote last may have arrived only now. */
function putAsFound(passage: Passage, tables: Tables): void {
  const changes = passage.tasks.flat();
  const known = [tables.facts.get(MOMENT), ...changes.map(({ key }) => tables.keys.get(key))] as const;
  known.at(-1)!.onsuccess = () => {
    const [latest, ...found] = known.map(({ result }) => result);
    const kept = new Map<string, Kept | undefined>(changes.map(({ key }, place) => [key, found[place]]));
    const isNewer = (key: string) => kept.has(key) && (kept.get(key)?.at ?? -1) !== (disk.keys.get(key)?.at ?? -1);
    passage.overtaken = diskPlaces.held().some(isNewer);
    if (passage.overtaken) {
      // What waits behind it goes on from the same old document, and must not arrive as the page ends.
      passages.clear();
      return passage.transaction!.abort();
    }
    passage.keys = new Map(disk.keys);
    for (const [key, one] of kept) if (one) disk.keys.set(key, one);
    put(passage, tables, (latest ?? 0) + 1);
  };
}

function changesOf(batch: Batch): Change[] {
  const documents = [...batch.documents]
    .map(([key, pieces]) => documentChange(key, pieces))
    .filter(change => change !== null);
  const texts = [...batch.texts].map(([key, text]) =>
    textChange(
      key,
      text,
      batch.documents.has(key),
      documents.some(other => other.key === key),
    ),
  );
  return [...documents, ...texts];
}

/** Puts everything written so far on its way to the disk; `last` when the page ends before it could be asked again. */
export function flushDisk(last = false): void {
  const { database, batch } = disk;
  if (!database) return;
  disk.batch = emptyBatch();
  const written = changesOf(batch);
  const tasks = [...(last ? takeBackUnfinished() : []), written].filter(changes => changes.length);
  if (!tasks.length) return;

  const passage: Passage = { tasks, news: new Set() };
  passages.add(passage);
  const done = writing(database, (tables, transaction) => {
    passage.transaction = transaction;
    (last ? putUnasked : putAsFound)(passage, tables);
  });
  disk.written = done.then(
    () => {
      passages.delete(passage);
      diskPlaces.stored(diskPlaces.held().filter(key => passage.news.has(key)));
    },
    () => {
      if (passage.overtaken) diskPlaces.overtaken();
      // What was taken back goes with the last one.
      else if (passages.delete(passage)) refuseDisk();
    },
  );
}

let flushing = false;
function flushSoon(): void {
  if (flushing || !disk.database) return;
  flushing = true;
  queueMicrotask(() => {
    flushing = false;
    flushDisk();
  });
}

/** The document as it is now. `localStorage` may get it later. */
export function keepDocument(key: string, pieces: Pieces): void {
  // The text that `localStorage` has been given in the same task is that of an earlier one.
  if (disk.batch.texts.has(key)) flushDisk();
  disk.batch.documents.set(key, pieces);
  flushSoon();
}

/** What `localStorage` has been given under a key; null when the key was removed. */
export function keepText(key: string, text: string | null): void {
  disk.batch.texts.set(key, text);
  flushSoon();
}

/** Another text than the live document's has been stored under its key. */
export const forgetDocument = (key: string): void => void disk.batch.documents.delete(key);

/** `localStorage` holds the same under a key, in another form. */
export function keepForm(key: string, form: string): void {
  const kept = disk.pieces.get(key);
  if (kept && !disk.batch.documents.has(key)) disk.batch.documents.set(key, kept.pieces);
  keepText(key, form);
}

/** What is known now of the texts that the page holds in memory. Its own next write counts on from there. */
export async function keptOfHeld({ facts, keys }: Tables): Promise<(Kept | undefined)[]> {
  const [moment, kept] = await Promise.all([
    answerOf<number | undefined>(facts.get(MOMENT)),
    Promise.all(diskPlaces.held().map(key => answerOf<Kept | undefined>(keys.get(key)))),
  ]);
  disk.moment = moment ?? disk.moment;
  return kept;
}

/** Whether another copy of the page has changed what this one holds in memory. */
export async function isOvertaken(tables: Tables): Promise<boolean> {
  const kept = await keptOfHeld(tables);
  return diskPlaces.held().some((key, place) => (kept[place]?.at ?? -1) > (disk.keys.get(key)?.at ?? -1));
}

/** The text that is kept of a key: of a document the plain one, else as it was stored. */
export async function keptText({ texts }: Tables, key: string): Promise<string | null> {
  const [names, parts] = await Promise.all([
    answerOf(texts.getAllKeys(partsOf(key))),
    answerOf<unknown[]>(texts.getAll(partsOf(key))),
  ]);
  const byName = new Map(names.map((name, place) => [(name as [string, string | number])[1], parts[place]]));
  const order = byName.get(ORDER) as number[] | undefined;
  if (!order) return (byName.get(WHOLE) as string | undefined) ?? null;
  disk.pieces.set(key, { order, pieces: order.map(number => [byName.get(number) as string]) });
  return order.map(number => byName.get(number)).join('');
}
