/*
 * Runs downloadJSON against a stubbed page and a native bridge that only records what it is
 * handed, then checks the exported text and the status line. Since the bridge never answers by
 * itself, the tests play its answer by calling nativeExportResult after downloadJSON.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clock } from '../core/clock';
import { replaceState, state } from '../data/document';
import { nativeExportResult } from '../page/export-file';
import { aSeason } from '../testing/documents';
import { downloadJSON } from './backup';
import { rcParseAndValidateImportText, VQ_RC_MAX_IMPORT_BYTES } from './import/import';

const line = {
  textContent: '',
  // Adds to the text as a real element would, so the warning, which is appended as an element of
  // its own, can be read from textContent.
  append(...parts: (string | { textContent: string })[]) {
    this.textContent += parts.map(part => (typeof part === 'string' ? part : part.textContent)).join('');
  },
};
const exportJson = vi.fn();
const { now } = clock;

beforeEach(() => {
  // Months count from zero, so 6 is July and the file name ends in 2026-07-09.
  clock.now = () => new Date(2026, 6, 9, 12).getTime();
  replaceState(aSeason());
  vi.stubGlobal('document', { getElementById: () => line, createElement: () => ({ textContent: '' }) });
  vi.stubGlobal('VqNative', { exportJson });
});
afterEach(() => {
  // The clock is a plain shared object that unstubAllGlobals does not restore, so it is put back
  // by hand.
  clock.now = now;
  vi.unstubAllGlobals();
});

it('hands the native side everything there is, and tells what became of it', () => {
  downloadJSON();
  const [name, text] = exportJson.mock.lastCall!;
  expect(name).toBe('wenlo-and-darts-2026-07-09.json');
  expect(text).toBe(JSON.stringify(state, null, 2));
  expect(rcParseAndValidateImportText(text).tournaments).toHaveLength(2);

  const told = [line.textContent];
  // One export can be answered repeatedly here, because its callback stays in place. A message
  // from the native side wins over the default text.
  for (const [ok, message] of [[true], [false], [false, 'Cancelled']] as const) {
    nativeExportResult(ok, message);
    told.push(line.textContent);
  }
  expect(told).toEqual(['Choose where to save your backup.', 'Backup saved', 'Backup was not saved', 'Cancelled']);
});

it.each([
  [
    'the save dialog',
    {
      exportJson: () => {
        throw new Error('no');
      },
    },
    'Could not open the save dialog. Your data is unchanged. Please try again.',
  ],
  ['the download', undefined, 'Could not download the backup. Your data is unchanged. Please try again.'],
])('says when %s fails', (_what, bridge, message) => {
  vi.stubGlobal('VqNative', bridge);
  downloadJSON();
  expect(line.textContent).toBe(message);
});

const WARNING = ' This backup is over the 25 MiB import limit and cannot be imported here.';

it.each([
  ['is indented up to the limit', 2, 0, 2, ''],
  ['loses its indentation one byte over it', 2, 1, 0, ''],
  ['is saved with a warning when that does not help', 0, 1, 0, WARNING],
])('a large backup %s', (_what, measuredWith, over, indentation, warning) => {
  // Two bytes a character: the limit is one of bytes.
  state.players[0]!.nickname = 'é'.repeat(1000);
  const bytes = new TextEncoder().encode(JSON.stringify(state, null, measuredWith)).length;
  // Each x adds one byte with or without indentation, so the measured text ends exactly `over`
  // bytes past the limit.
  state.players[0]!.nickname += 'x'.repeat(VQ_RC_MAX_IMPORT_BYTES - bytes + over);
  downloadJSON();
  expect(exportJson.mock.lastCall![1] === JSON.stringify(state, null, indentation)).toBe(true);
  expect(line.textContent).toBe(`Choose where to save your backup.${warning}`);
  nativeExportResult(true);
  expect(line.textContent).toBe(`Backup saved${warning}`);
});
