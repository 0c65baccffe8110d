/*
 * Checks that an import replaces the stored and the live document together or leaves both as they
 * were. The first group installs validated documents directly, with storages and screens that fail
 * at chosen moments, and then looks at what was put back. The second goes through importJSON with
 * made-up files and records what the user is told and asked. Before each test the stored text is
 * that of the live document, so a rollback can be compared with it exactly.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import { deviceTexts } from '../../data/gateway';
import { STORAGE_KEY } from '../../data/keys';
import type { StateDocument } from '../../data/records';
import { aDocument, aSeason } from '../../testing/documents';
import { type FakeStorage, useStorage } from '../../testing/storage';
import { rcValidateImportCandidate } from './import';
import { importJSON, rcInstallValidatedCandidate } from './install';

let storage: FakeStorage;
let live: StateDocument;
/**
 * Makes a new document per call, because installing completes the document in place and gives it a
 * new documentId.
 */
const candidate = () => rcValidateImportCandidate(aSeason());

beforeEach(() => {
  live = aDocument();
  storage = useStorage({ [STORAGE_KEY]: JSON.stringify(live) });
  replaceState(live);
  ops.renderApp = vi.fn();
});

describe('a validated backup', () => {
  it('becomes the stored and the live document', () => {
    const next = candidate();
    expect(rcInstallValidatedCandidate(next)).toBe(true);
    // The live document is the very object that was handed in, not a copy.
    expect(state).toBe(next);
    expect(storage.getItem(STORAGE_KEY)).toBe(JSON.stringify(next));
    expect(storage.writes).toBe(1);
  });

  it('is refused in words, and nothing changes, when it cannot be written as text', () => {
    const endless: Record<string, unknown> = {};
    // JSON cannot express a record that contains itself. The text is made before anything is
    // installed, hence no writes.
    endless.self = endless;
    expect(() => rcInstallValidatedCandidate(endless as object as StateDocument)).toThrow(
      /^Backup could not be serialised: /,
    );
    expect([state, storage.writes]).toEqual([live, 0]);
  });

  /** A storage whose first write goes wrong after the text has arrived. */
  const tripping = (laterWritesToo: boolean) => {
    // Counts the writes of one import: the first is the new document, the second the old one being
    // put back.
    let writes = 0;
    return {
      getItem: storage.getItem,
      removeItem: storage.removeItem,
      setItem(key: string, text: string) {
        writes += 1;
        // With laterWritesToo false, write 1 is stored and then throws, and write 2 is stored and
        // succeeds, so the rollback works. With true, write 2 throws without storing.
        if (writes === 1 || !laterWritesToo) storage.setItem(key, text);
        if (writes === 1 || laterWritesToo) throw new Error('disk');
      },
    };
  };
  // Fails while the new document is live and succeeds once the old one is back, so the second
  // drawing after the rollback goes through.
  const drawsNothingNew = () => {
    if (state !== live) throw new Error('screen');
  };
  const full = () => {
    storage.failsFrom = 1;
    return deviceTexts;
  };

  // The storages are given as functions because the table is built before beforeEach has made a
  // storage.
  it.each([
    ['a storage that takes nothing', full, undefined, 'The quota has been exceeded.'],
    ['a write that fails late', () => tripping(false), undefined, 'disk'],
    ['a screen that cannot be drawn', () => deviceTexts, drawsNothingNew, 'screen'],
  ])('leaves the old document stored and live after %s', (_what, backend, render, cause) => {
    // The second round starts with nothing stored. The rollback then has to remove the key, so
    // that null is read again.
    for (const before of [JSON.stringify(live), null]) {
      if (before === null) storage.removeItem(STORAGE_KEY);
      const install = () => rcInstallValidatedCandidate(candidate(), backend(), render);
      expect(install).toThrow(new Error(`Import failed; previous data restored. ${cause}`));
      expect(state).toBe(live);
      expect(storage.getItem(STORAGE_KEY)).toBe(before);
    }
  });

  it('says so when the old text cannot be put back, and keeps the old document live', () => {
    const install = () => rcInstallValidatedCandidate(candidate(), tripping(true), vi.fn());
    expect(install).toThrow(new Error('Import failed and local rollback also failed: disk'));
    expect(state).toBe(live);
  });

  it('puts back a document that only fits in its compact form', () => {
    const text = JSON.stringify({ ...live, note: 'again '.repeat(2000) });
    // The quota is 5,000 characters short of the plain text, so the old document can be stored
    // only in a shorter form. It is read through deviceTexts, which gives back the full text.
    storage.quota = text.length - 5000;
    deviceTexts.setItem(STORAGE_KEY, text);
    expect(() => rcInstallValidatedCandidate(candidate(), deviceTexts, drawsNothingNew)).toThrow('screen');
    expect(deviceTexts.getItem(STORAGE_KEY)).toBe(text);
  });
});

describe('the import of a file', () => {
  const shown: string[] = [];
  // The size can be given apart from the text, so two characters can pass for a file over the
  // limit.
  const file = (text: string, size = text.length) => ({ size, text: vi.fn(async () => text) }) as unknown as File;
  const agree = vi.fn(() => true);

  beforeEach(() => {
    shown.length = 0;
    vi.stubGlobal('alert', (message: string) => shown.push(message));
    vi.stubGlobal('confirm', agree);
    vi.stubGlobal('document', { getElementById: () => null });
  });
  afterEach(() => vi.unstubAllGlobals());

  it('asks, then replaces everything', async () => {
    // Declines the first question alone; the second import gets the usual yes.
    agree.mockReturnValueOnce(false);
    await importJSON(file(JSON.stringify(aSeason())));
    expect([state, storage.writes]).toEqual([live, 0]);
    await importJSON(file(JSON.stringify(aSeason())));
    expect(state.golfGames).toHaveLength(1);
    expect(shown).toEqual([]);
  });

  it('refuses without asking, and never reads what is too large', async () => {
    // The mock is shared with the test before, whose questions would otherwise count here.
    agree.mockClear();
    const large = file('{}', 26_214_401);
    const unreadable = { size: 1, text: () => Promise.reject(new Error('gone')) } as unknown as File;
    for (const given of [large, unreadable, file('{'), null]) await importJSON(given);
    // Four files but three messages: null, as when no file was chosen, ends without a word.
    expect(shown).toEqual([
      'Backup is larger than the 25 MiB import limit.',
      'The backup file could not be read.',
      'Backup is not valid JSON.',
    ]);
    expect(large.text).not.toHaveBeenCalled();
    expect(agree).not.toHaveBeenCalled();
    expect([state, storage.writes]).toEqual([live, 0]);
  });
});
