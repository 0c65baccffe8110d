import { beforeEach, expect, it, vi } from 'vitest';
import type { Kept, Tables } from './database';
import { disk, diskPlaces, flushDisk, keepDocument, keepText } from './disk';
import { fingerprint } from './fingerprint';
import { compareStorage } from './newer';

const KEY = 'document';

/** What the disk holds, and the answers that it still owes. */
const table = vi.hoisted(() => ({
  keys: new Map<unknown, Kept>(),
  seen: [] as [string, string, number][],
  owed: [] as (() => void)[],
}));

vi.mock('./database', async original => ({
  ...(await original<typeof import('./database')>()),
  partsOf: () => null,
  writing: (_database: unknown, work: (tables: Tables, transaction: IDBTransaction) => void) =>
    new Promise<void>((resolve, reject) => {
      let over = false;
      const end = (tell: () => void) => () => {
        if (over) throw new DOMException('It has ended.', 'InvalidStateError');
        over = true;
        tell();
      };
      const get = (key: unknown) => {
        const request = { result: table.keys.get(key), onsuccess: () => {} };
        table.owed.push(() => over || request.onsuccess());
        return request;
      };
      const tables = {
        keys: { get, put: (kept: Kept, key: string) => table.keys.set(key, kept) },
        texts: { put() {}, delete() {} },
        seen: { put: (_moment: number, key: [string, string, number]) => table.seen.push(key) },
        facts: { get: () => ({}), put() {} },
      };
      work(tables as unknown as Tables, { abort: end(reject), commit: end(resolve) } as unknown as IDBTransaction);
    }),
}));

/** What a start would make of this text, when a killed browser has kept it. */
function verdictOn(text: string) {
  const print = fingerprint(text);
  const writtenAt = table.seen.find(([, one]) => one === print)?.[2];
  return compareStorage(new Map([[KEY, { print, kept: table.keys.get(KEY), writtenAt }]])).get(KEY);
}

/** The document has changed; `localStorage` gets a long one only now and then. */
function play(text: string, isStored = true) {
  keepDocument(KEY, [[text]]);
  if (isStored) keepText(KEY, text);
}

beforeEach(() => {
  Object.assign(disk, { database: {}, moment: 0, keys: new Map(), pieces: new Map() });
  table.keys.clear();
  table.seen.length = 0;
  table.owed.length = 0;
  diskPlaces.held = () => [KEY];
});

it('knows as old what was stored shortly before the last text of a page', async () => {
  play('first');
  await Promise.resolve();
  play('second');
  flushDisk(true);
  expect([verdictOn('first'), verdictOn('second')]).toEqual(['behind', 'same']);
});

it('knows that the storage is behind when the document changes again in the task that has stored it', () => {
  play('first');
  play('second', false);
  flushDisk(true);
  expect(verdictOn('first')).toBe('behind');
});

it('puts nothing of an outdated copy on the disk as its page ends', async () => {
  const newer: Kept = { at: 9, since: 1, stored: null, storedAt: 9 };
  table.keys.set(KEY, newer);
  for (const text of ['old', 'still old']) {
    play(text, false);
    await Promise.resolve();
  }
  table.owed[0]!();
  flushDisk(true);
  expect(table.keys.get(KEY)).toBe(newer);
});
