/*
 * Checks how a write finds room in a full storage: by compressing its own text, or by shrinking
 * what another key holds. Most tests fill the fake storage with one document, set the quota just
 * above it, and then write a second key through the gateway. The first characters of the raw text
 * show which form was chosen, while reading through the gateway must still give the plain text.
 * The last test also depends on what the forms module remembers by key between saves, so the order
 * of its steps matters.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { useStorage } from '../../testing/storage';
import { deviceTexts, gateway } from '../gateway';
import { ROSTER_JOURNAL_KEY, STORAGE_KEY, SYNC_KEY } from '../keys';
import { findsUnfinishedJournal } from '../roster-refresh/journal';
import { encodeState } from './undo-codec';

// The real codec still runs; the spy only records its calls, so that `save` below can tell whether
// the envelope was tried.
vi.mock('./undo-codec', { spy: true });
afterEach(() => vi.unstubAllGlobals());

const WORKSPACE = 'vq.match-phone.ABCDEFGH.';
const visits = (count: number) => Array.from({ length: count }, (_, index) => ({ id: `visit_${index}`, score: 60 }));
/** Its envelope leaves out `repeated` of the visits. */
const aText = (count: number, repeated = 0) =>
  JSON.stringify({ players: [], nights: [{ visits: visits(count), undoStack: [{ visits: visits(repeated) }] }] });

function nearlyFull(text: string) {
  const storage = useStorage({ [STORAGE_KEY]: text });
  // Ten characters stay free, too few for any of the values written below unless the document
  // gives way.
  storage.quota = STORAGE_KEY.length + text.length + 10;
  return storage;
}

it('a long side document is compressed also where there is room', () => {
  const storage = useStorage();
  // About 1.27 million characters, past the 1,000,000 from which a side document is compressed
  // before a plain write is tried. The envelope is skipped at that length.
  const text = JSON.stringify({ queue: visits(40_000), entities: {} });
  deviceTexts.setItem(SYNC_KEY, text);
  expect([storage.getItem(SYNC_KEY)!.slice(0, 7), deviceTexts.getItem(SYNC_KEY) === text]).toEqual(['VqPACK2', true]);
});

it('a long journal is compressed, and still tells that it is unfinished', () => {
  const storage = useStorage();
  // `committed` ends up inside the compressed text, so the raw stored string no longer shows it.
  const text = JSON.stringify({ committed: false, beforeApp: aText(40_000) });
  deviceTexts.setItem(ROSTER_JOURNAL_KEY, text);
  expect(storage.getItem(ROSTER_JOURNAL_KEY)!.slice(0, 7)).toBe('VqPACK2');
  expect([deviceTexts.getItem(ROSTER_JOURNAL_KEY) === text, findsUnfinishedJournal()]).toEqual([true, true]);
});

describe('a storage that one document nearly fills', () => {
  // The session needs 2010 characters, key included. Leaving out 100 repeated visits saves some
  // 2900, less the cost of the reference, so shrinking stops at the envelope. For 9010 that is not
  // enough, and the page form is taken. Without repeats the envelope frees nothing.
  it.each([
    ['a session', 'vq.session', 's'.repeat(2000), 0, 'VqPACK2'],
    ['the side document', SYNC_KEY, '{"queue":[],"entities":{}}', 0, 'VqPACK2'],
    ['the document of a workspace', WORKSPACE + STORAGE_KEY, aText(50), 0, 'VqPACK2'],
    ['what the envelope makes room for', 'vq.session', 's'.repeat(2000), 100, 'VqUNDO1'],
    ['more than the envelope makes room for', 'vq.session', 's'.repeat(9000), 100, 'VqPACK2'],
  ])('takes %s', (_what, key, value, repeated, form) => {
    const text = aText(1000, repeated);
    const storage = nearlyFull(text);
    deviceTexts.setItem(key, value);
    expect(storage.getItem(key)).toBe(value);
    expect(storage.getItem(STORAGE_KEY)!.slice(0, 7)).toBe(form);
    expect(deviceTexts.getItem(STORAGE_KEY)).toBe(text);
  });

  // Write 1 is the plain session, write 2 the shrunk document, write 3 the session again. Failing
  // from 3 leaves the document compressed, but its text is the same and no session is stored.
  it.each([1, 2, 3])('keeps the document and passes the error on when it fails from write %i', first => {
    const storage = nearlyFull(aText(1000));
    storage.failsFrom = first;
    expect(() => deviceTexts.setItem('vq.session', 's'.repeat(2000))).toThrow('quota');
    expect([deviceTexts.getItem(STORAGE_KEY), storage.length]).toEqual([aText(1000), 1]);
  });

  it('leaves a document alone that cannot be read', () => {
    // The tag promises an envelope that the rest is not. Shrinking has to read the document first,
    // fails, and frees nothing.
    const damaged = `VqUNDO1\n${aText(1000)}`;
    const storage = nearlyFull(damaged);
    expect(() => deviceTexts.setItem('vq.session', 's'.repeat(2000))).toThrow('quota');
    expect(storage.getItem(STORAGE_KEY)).toBe(damaged);
  });
});

describe('a storage that something else nearly fills', () => {
  const journal = (committed: boolean) => JSON.stringify({ committed, beforeApp: aText(1000), nextApp: aText(1000) });
  function filledBy(key: string, text: string) {
    const storage = useStorage({ [key]: text });
    storage.quota = key.length + text.length + 10;
    return storage;
  }

  it.each([
    ['the side document', SYNC_KEY, JSON.stringify({ queue: visits(1000), entities: {} })],
    ['a closed journal', ROSTER_JOURNAL_KEY, journal(true)],
  ])('takes the document in room that %s gives up', (_what, key, text) => {
    filledBy(key, text);
    // A session may shrink only state documents. The side document and the closed journal give way
    // to scores alone, so the same storage refuses this write and takes the next.
    expect(() => deviceTexts.setItem('vq.session', 's'.repeat(2000))).toThrow('quota');
    deviceTexts.setItem(STORAGE_KEY, aText(50));
    expect([STORAGE_KEY, key].map(deviceTexts.getItem)).toEqual([aText(50), text]);
    expect(findsUnfinishedJournal()).toBe(false);
  });

  it('leaves an open journal as it is', () => {
    const storage = filledBy(ROSTER_JOURNAL_KEY, journal(false));
    // An open journal will be written plain again and needs its room then, so even a state
    // document may not shrink it.
    expect(() => deviceTexts.setItem(STORAGE_KEY, aText(50))).toThrow('quota');
    expect(storage.getItem(ROSTER_JOURNAL_KEY)).toBe(journal(false));
  });
});

describe('a document longer than a whole storage', () => {
  const long = (characters: number) => JSON.stringify({ players: [], nights: [], note: 'x'.repeat(characters) });
  const save = (key: string, text: string) => {
    // Counts are cleared first, so that the answer speaks of this save alone.
    vi.mocked(encodeState).mockClear();
    deviceTexts.setItem(key, text);
    return vi.mocked(encodeState).mock.calls.length ? 'envelope tried' : 'envelope spared';
  };

  it('is spared the envelope, also after a start, until it has shrunk, and is plain again when it fits', () => {
    const storage = useStorage();
    storage.quota = 5 * 1024 * 1024;
    // The first save fails to fit plain or as an envelope, and sets the limit at nine tenths,
    // about 6.3 million. The second is still above it and goes straight to the page form. The
    // third has fallen below, so the envelope is tried again and the limit drops to about 5.4
    // million.
    expect([7e6, 7e6 - 500, 6e6].map(length => save(STORAGE_KEY, long(length)))).toEqual([
      'envelope tried',
      'envelope spared',
      'envelope tried',
    ]);
    const form = storage.getItem(STORAGE_KEY)!;
    expect(gateway.codec.decode(form) === long(6e6)).toBe(true);

    // A key that has not been saved or read yet stands in for a fresh start: reading the stored
    // form must be enough to set its limit.
    const unseen = WORKSPACE + STORAGE_KEY;
    storage.setItem(unseen, form);
    storage.writes = 0;
    // One write means that the plain text was not even offered. The save has to come before
    // `writes` in this list, since the entries are evaluated in order.
    expect([save(unseen, deviceTexts.getItem(unseen)!), storage.writes]).toEqual(['envelope spared', 1]);

    // The save above was write 1, so every attempt from here on is refused, and the old form must
    // remain.
    storage.failsFrom = 2;
    expect(() => save(unseen, long(6e6 + 1))).toThrow('quota');
    expect(storage.getItem(unseen)).toBe(form);
    storage.failsFrom = Number.POSITIVE_INFINITY;

    // The bridge's form comes before the page's own also for a text that is compressed at once.
    vi.stubGlobal('VqNative', { compressStorage: () => 'short', decompressStorage: () => long(6e6) });
    save(STORAGE_KEY, long(6e6));
    expect(storage.getItem(STORAGE_KEY)).toBe('VqGZIP1\nshort');
    save(STORAGE_KEY, long(10));
    expect(storage.getItem(STORAGE_KEY)).toBe(long(10));
  });
});
