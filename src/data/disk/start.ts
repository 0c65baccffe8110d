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
import { keyPrefix } from '../workspace';
import { setOutdated } from './copies';
import {
  answerOf,
  firstSeen,
  GIVEN_BACK,
  type Kept,
  MOMENT,
  noteSeen,
  ORDER,
  openDatabase,
  reading,
  writing,
} from './database';
import {
  disk,
  flushDisk,
  forgetDocument,
  keepDocument,
  keepForm,
  keepText,
  keptText,
  refuseDisk,
  shapeOf,
} from './disk';
import { fingerprint } from './fingerprint';
import { compareStorage, type Found, type Verdict } from './newer';

/** A database that does not answer is none; but to go on without one that is only slow would lose what it holds. */
const PATIENCE = 20_000;
/** Nobody waits for it. */
const TIDIES_AFTER = 30_000;
/** A storage can go back by an hour or so, which is fewer writes than these. */
const [MOST_SEEN, STILL_SEEN] = [20_000, 10_000];

const started = {
  texts: new Map<string, string>(),
  documents: new Map<string, Pieces>(),
  /** What the start has written over them. */
  written: new Map<string, string | null>(),
  /** Whether the storage is known to be the latest by now, or is being given what it has lost. */
  settled: false,
};

/** Who leaves sooner leaves them as they were: the next start would take what this one has made for newer. */
function undoStart(): void {
  if (started.settled) return;
  for (const [key, text] of started.written) {
    const before = started.texts.get(key);
    if (device.getItem(key) !== text) continue;
    if (before === undefined) device.removeItem(key);
    else device.setItem(key, before);
  }
}

/** The pieces of a document that was stored just so when the page was opened. */
export const documentLoaded = (key: string, pieces: Pieces): void => void started.documents.set(key, pieces);

/** Counted from the end of the page's own start, which keeps every answer waiting. */
const inTime = <Value>(answer: Promise<Value>): Promise<Value> =>
  Promise.race([answer, new Promise<never>((_, reject) => setTimeout(() => setTimeout(reject, PATIENCE)))]);

async function readKeys(database: IDBDatabase) {
  const { keys, facts } = reading(database);
  const [names, kept, moment, givenBack] = await Promise.all([
    answerOf(keys.getAllKeys()),
    answerOf<Kept[]>(keys.getAll()),
    answerOf<number | undefined>(facts.get(MOMENT)),
    answerOf<number | undefined>(facts.get(GIVEN_BACK)),
  ]);
  const known = new Map(names.map((name, place) => [String(name), kept[place]!]));
  return { known, moment: moment ?? 0, givenBack };
}

/** What stood in the storage when the page was opened, beside what is known of it. */
async function findings(database: IDBDatabase, known: ReadonlyMap<string, Kept>): Promise<Map<string, Found>> {
  const tables = reading(database);
  const keys = new Set([...known.keys(), ...started.texts.keys()]);
  const found = [...keys].map(async (key): Promise<[string, Found]> => {
    const text = started.texts.get(key);
    if (text === undefined) return [key, { print: null, kept: known.get(key), writtenAt: undefined }];
    const print = fingerprint(text);
    return [key, { print, kept: known.get(key), writtenAt: await firstSeen(tables, key, print) }];
  });
  return new Map(await Promise.all(found));
}

type Lost = readonly (readonly [key: string, text: string | null])[];

/** Writes into the storage what it has lost. Throws when there is no room for it. */
function giveBack(lost: Lost): void {
  for (const [key, text] of lost) if (text === null) device.removeItem(key);
  for (const [key, text] of lost) {
    if (text !== null && disk.pieces.has(key)) writeToDevice(key, text);
    else if (text !== null) device.setItem(key, text);
  }
  // It comes from the disk.
  disk.batch.texts.clear();
  disk.batch.documents.clear();
}

/**
 * Gives the storage what it has lost, and starts the page anew from there. All in one transaction: another copy of the
 * page may be played on, and this one may be left at any moment.
 */
async function restore(database: IDBDatabase, keys: readonly string[]): Promise<'reloading' | 'recovering'> {
  let lost: Lost = [];
  let isGivenBack = false;
  try {
    await writing(database, async (tables, transaction) => {
      try {
        const [latest = 0, kept, texts] = await Promise.all([
          answerOf<number | undefined>(tables.facts.get(MOMENT)),
          Promise.all(keys.map(key => answerOf<Kept>(tables.keys.get(key)))),
          Promise.all(keys.map(key => keptText(tables, key))),
        ]);
        lost = keys.map((key, place) => [key, texts[place]!]);
        // What this copy shows is old: nothing of it is stored any more.
        setOutdated();
        started.settled = true;
        giveBack(lost);
        isGivenBack = true;
        const moment = latest + 1;
        for (const [place, key] of keys.entries()) {
          const text = device.getItem(key);
          // The next start notes the texts as seen.
          const stored = text === null ? null : fingerprint(text);
          tables.keys.put({ ...kept[place], stored, storedAt: moment }, key);
        }
        for (const fact of [MOMENT, GIVEN_BACK]) tables.facts.put(moment, fact);
        transaction.commit();
      } catch {
        transaction.abort();
      }
    });
  } catch (error) {
    if (!lost.length) throw error;
    // When only the disk refuses, the storage has it all.
    if (!isGivenBack) {
      recoverRestore(database, lost);
      return 'recovering';
    }
  }
  browser.reload();
  return 'reloading';
}

/** What recovery offers when the storage has no room for what it has lost. */
function recoverRestore(database: IDBDatabase, lost: Lost): void {
  disk.database = database;
  const key = keyPrefix() + STORAGE_KEY;
  const raw = () => new Map(lost).get(key) ?? device.getItem(key);
  const retry = () => {
    giveBack(lost);
    holdInput();
    // The storage has it all by now, whatever the disk says.
    restore(
      database,
      lost.map(([name]) => name),
    ).catch(browser.reload);
  };
  recover({ mode: 'write', raw, retry });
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
        noteSeen(tables, key, print!, kept?.stored === print ? kept.storedAt : disk.moment);
      }
    });
  }
  disk.database = database;
  flushDisk();
}

/** Whether the page has started itself anew. Since then the browser has not been killed. */
const isReload = () => {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return start?.type === 'reload';
};

async function catchUp(): Promise<'ready' | 'reloading' | 'recovering'> {
  const database = await inTime(openDatabase());
  database.onclose = refuseDisk;
  // Deleting the site's data must not wait for this page.
  database.onversionchange = () => {
    database.close();
    refuseDisk();
  };
  const { known, moment, givenBack } = await readKeys(database);
  Object.assign(disk, { keys: known, moment });
  const found = await findings(database, known);
  const verdicts = [...compareStorage(found, isReload() ? givenBack : undefined)];
  const keysThat = (verdict: Verdict) => verdicts.filter(([, one]) => one === verdict).map(([key]) => key);
  if (givenBack !== undefined) await writing(database, ({ facts }) => void facts.delete(GIVEN_BACK));
  const behind = keysThat('behind');
  if (behind.length) return restore(database, behind);
  started.settled = true;
  waitingWork();
  await takeOver(database, found, keysThat('believed'));
  setTimeout(() => void tidy(database).catch(() => {}), TIDIES_AFTER);
  return 'ready';
}

async function tidy(database: IDBDatabase): Promise<void> {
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
  setTimeout(() => {
    started.written = new Map(disk.batch.texts);
  });
  window.addEventListener('pagehide', undoStart);
  const release = holdInput();
  answered = catchUp()
    .catch(() => {
      refuseDisk();
      waitingWork();
      return 'ready' as const;
    })
    .then(outcome => {
      started.settled = true;
      started.texts.clear();
      started.documents.clear();
      // A tap that has met the old document never reaches the newer one.
      if (outcome !== 'reloading') release(outcome === 'recovering' ? 'drop' : undefined);
      return outcome === 'ready';
    });
}

/** Runs the work once the storage is known to be up to date; at once where there is nothing to compare it with. */
export function onceUpToDate(work: () => void): void {
  void answered.then(ready => ready && work());
}
