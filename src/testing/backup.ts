import { expect } from 'vitest';
import type { StateDocument } from '../data/records';
import { rcParseAndValidateImportText } from '../intake/import/import';

/** Whatever play makes of a document, its own backup must bring every bit of it back. Only defaults may be added. */
export function expectBackupKeeps(document: StateDocument): void {
  const text = JSON.stringify(document, null, 2);
  expect(rcParseAndValidateImportText(text)).toMatchObject(JSON.parse(text));
}
