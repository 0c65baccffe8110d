/*
 * Runs the backup against a page that has one status line and a fake native bridge. The text
 * handed over must equal the whole state and pass the import check again, and the native side's
 * answers are played by calling `nativeExportResult` after the export. The table at the end covers
 * the wording when either way of saving fails.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clock } from '../core/clock';
import { replaceState, state } from '../data/document';
import { nativeExportResult } from '../page/export-file';
import { aSeason } from '../testing/documents';
import { downloadJSON } from './backup';
import { rcParseAndValidateImportText } from './import';

const line = { textContent: '' };
const exportJson = vi.fn();
const { now } = clock;

beforeEach(() => {
  // Months count from zero, so 6 is July and the file name ends in 2026-07-09.
  clock.now = () => new Date(2026, 6, 9, 12).getTime();
  replaceState(aSeason());
  // Any id finds the same line, so `statusLine` has nothing to create.
  vi.stubGlobal('document', { getElementById: () => line });
  vi.stubGlobal('VqNative', { exportJson });
});
afterEach(() => {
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
  // Without a message the flag picks the wording; a message such as 'Cancelled' replaces it.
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
