/**
 * A start reads `localStorage`, which is at hand at once. After the browser has been killed that may be minutes old, so
 * it is then compared with the disk, and brought up to date before anything is written, asked or tapped.
 */
import { browser } from '../../core/dom';
import { device, devicePlaces, keysOf } from '../../core/storage';
import { holdInput } from '../../page/held-input';
import { writeToDevice } from '../compact/fit';
import type { Pieces } from '../document-text';
import { STORAGE_KEY } from '../keys';
import { recover } from '../recovery/recovery';
import { savingLiveDocument } from '../save';
import { answerOf, type Kept, LANDED, MOMENT, ORDER, openDatabase, partsOf, reading, WHOLE, writing } from './database';
import {
  disk,
  flushDisk,
  forgetDocument,
  keepDocument,
  keepForm,
  keepText,
  noteFirst,
  onDisk,
  refuseDisk,
  shapeOf,
} from './disk';
import { fingerprint } from './fingerprint';
import { compareStorage, type Found, type Verdict } from './newer';

/** A database that does not answer is none; but to go on without one that is only slow would lose what it holds. */
const PATIENCE = 20_000;
/** By then the browser has brought a new storage to the disk for the first time. */
const LANDS_WITHIN = 30_000;
/** A storage can go back by an hour or so, which is fewer writes than these. */
const [MOST_SEEN, STILL_SEEN] = [20_000, 10_000];

const started = {
  texts: new Map<string, string>(),
  documents: new Map<string, Pieces>(),
};

/** The pieces of a document that was stored just so when the page was opened. */
export const documentLoaded = (key: string, pieces: Pieces): void => void started.documents.set(key, pieces);

/** Counted from the end of the page's own start, which keeps every answer waiting. */
const inTime = <Value>(answer: Promise<Value>): Promise<Value> =>
  Promise.race([answer, new Promise<never>((_, reject) => setTimeout(() => setTimeout(reject, PATIENCE)))]);

async function readKeys(database: IDBDatabase) {
  const { keys, facts } = reading(database);
  const [names, kept, moment, landed] = await Promise.all([
    answerOf(keys.getAllKeys()),
    answerOf<Kept[]>(keys.getAll()),
    answerOf<number | undefined>(facts.get(MOMENT)),
    answerOf<boolean | undefined>(facts.get(LANDED)),
  ]);
  const known = new Map(names.map((name, place) => [String(name), kept[place]!]));
  return { known, moment: moment ?? 0, landed: landed === true };
}

/** What stood in the storage when the page was opened, beside what is known of it. */
async function findings(database: IDBDatabase, known: ReadonlyMap<string, Kept>): Promise<Map<string, Found>> {
  const { seen } = reading(database);
  const keys = new Set([...known.keys(), ...started.texts.keys()]);
  const found = [...keys].map(async (key): Promise<[string, Found]> => {
    const text = started.texts.get(key);
    if (text === undefined) return [key, { print: null, kept: known.get(key), writtenAt: undefined }];
    const print = fingerprint(text);
    const writtenAt = await answerOf<number | undefined>(seen.get([key, print]));
    return [key, { print, kept: known.get(key), writtenAt }];
  });
  return new Map(await Promise.all(found));
}

async function keptText(database: IDBDatabase, key: string): Promise<string | null> {
  const { texts } = reading(database);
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

/** Gives the storage what it has lost, and starts the page anew from there. */
async function restore(database: IDBDatabase, keys: readonly string[]): Promise<void> {
  const texts = await Promise.all(keys.map(async key => [key, await keptText(database, key)] as const));
  disk.batch.texts.clear();
  disk.batch.documents.clear();
  disk.database = database;
  for (const [key, text] of texts) if (text === null) device.removeItem(key);
  for (const [key, text] of texts) {
    const document = disk.pieces.get(key);
    if (text === null) continue;
    if (document) {
      writeToDevice(key, text);
      keepDocument(key, document.pieces);
    } else device.setItem(key, text);
  }
  flushDisk();
  await onDisk();
  browser.reload();
}

/** What recovery offers when the storage has no room for what it has lost. */
function recoverRestore(database: IDBDatabase, keys: readonly string[], raw: string | null): void {
  recover({ mode: 'write', raw: () => raw, retry: () => void restore(database, keys).catch(() => {}) });
}

/** Puts on the disk what another script has written or removed, and goes on from what is there. */
async function takeOver(database: IDBDatabase, found: ReadonlyMap<string, Found>, believed: readonly string[]) {
  for (const [key, pieces] of started.documents) {
    const order = await answerOf<number[] | undefined>(reading(database).texts.get([key, ORDER]));
    const isKept = !believed.includes(key) && order && found.get(key)?.kept?.shape === shapeOf(pieces);
    if (isKept) disk.pieces.set(key, { order, pieces });
    else if (!disk.batch.documents.has(key)) {
      keepDocument(key, pieces);
      keepText(key, started.texts.get(key)!);
    }
  }
  for (const key of believed) if (!disk.batch.texts.has(key)) keepText(key, started.texts.get(key) ?? null);
  // The start may have written over a text already, but after a kill it can come back.
  const unnoted = [...found].filter(([, { print, writtenAt }]) => print !== null && writtenAt === undefined);
  if (unnoted.length) {
    await writing(database, tables => {
      for (const [key, { print, kept }] of unnoted) {
        noteFirst(tables, key, print, kept?.stored === print ? kept.storedAt : disk.moment);
      }
    });
  }
  disk.database = database;
  flushDisk();
}

async function catchUp(): Promise<'ready' | 'reloading'> {
  const database = await inTime(openDatabase());
  database.onclose = refuseDisk;
  // Deleting the site's data must not wait for this page.
  database.onversionchange = () => {
    database.close();
    refuseDisk();
  };
  const { known, moment, landed } = await readKeys(database);
  Object.assign(disk, { keys: known, moment });
  const found = await findings(database, known);
  const verdicts = [...compareStorage(found, landed)];
  const keysThat = (verdict: Verdict) => verdicts.filter(([, one]) => one === verdict).map(([key]) => key);
  const behind = keysThat('behind');
  if (behind.length) {
    try {
      await restore(database, behind);
    } catch {
      recoverRestore(database, behind, await keptText(database, STORAGE_KEY));
    }
    return 'reloading';
  }
  waitingWork();
  await takeOver(database, found, keysThat('believed'));
  setTimeout(() => void tidy(database, landed).catch(() => {}), LANDS_WITHIN);
  return 'ready';
}

async function tidy(database: IDBDatabase, landed: boolean): Promise<void> {
  if (!landed) await writing(database, ({ facts }) => void facts.put(true, LANDED));
  if ((await answerOf(reading(database).seen.count())) < MOST_SEEN) return;
  const { seen } = reading(database);
  const [names, moments] = await Promise.all([answerOf(seen.getAllKeys()), answerOf<number[]>(seen.getAll())]);
  const old = names.filter((_, place) => moments[place]! < disk.moment - STILL_SEEN);
  await writing(database, tables => {
    for (const name of old) tables.seen.delete(name);
  });
}

let answered: Promise<boolean> = Promise.resolve(true);

export function hasDisk(): boolean {
  try {
    return typeof indexedDB !== 'undefined';
  } catch {
    return false;
  }
}

let waitingWork = () => {};
/** Runs the work behind the first screen, unless the page is about to start anew. Its failure has a recovery screen. */
export const beforeComparing = (work: () => void): void => {
  waitingWork = () => {
    try {
      work();
    } catch {
      // What is stored stays as it was.
    }
  };
};

/** To be called before anything is written. */
export function openDisk(): void {
  if (!hasDisk()) return;
  try {
    for (const key of keysOf(device)) started.texts.set(key, device.getItem(key)!);
  } catch {
    // A browser that denies its storage is answered by whoever needs it first.
    return;
  }
  devicePlaces.reshaped = keepForm;
  devicePlaces.stored = (key, text) => {
    if (!savingLiveDocument()) forgetDocument(key);
    keepText(key, text);
  };
  const release = holdInput();
  answered = catchUp()
    .then(
      outcome => outcome === 'ready',
      () => {
        refuseDisk();
        waitingWork();
        return true;
      },
    )
    .finally(() => {
      started.texts.clear();
      started.documents.clear();
      release();
    });
}

/** Runs the work once the storage is known to be up to date; at once where there is nothing to compare it with. */
export function onceUpToDate(work: () => void): void {
  void answered.then(ready => ready && work());
}
