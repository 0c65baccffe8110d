/** The import of a backup file, all of it or nothing. */
import { uuid } from '../../core/clock';
import { messageOf } from '../../core/errors';
import { ops } from '../../core/operations';
import type { KeyValueStore } from '../../core/storage';
import { replaceState, state } from '../../data/document';
import { backend } from '../../data/gateway';
import { install } from '../../data/install';
import { STORAGE_KEY } from '../../data/keys';
import type { StateDocument } from '../../data/records';
import { askToConfirm, tell } from '../../page/ask';
import { toast } from '../../page/toast';
import { completeParts } from '../defaults/complete';
import { rcImportFileSizeAllowed, rcParseAndValidateImportText } from './import';

/** Completes the document as a start would, so that it is stored as it will be drawn. */
function serialised(document: StateDocument): string {
  try {
    completeParts(document);
    document.documentId = uuid();
    return JSON.stringify(document);
  } catch (error) {
    throw new Error(`Backup could not be serialised: ${messageOf(error)}`);
  }
}

/** Makes a validated document stored and live. When anything fails, the old one is both again. */
export function rcInstallValidatedCandidate(
  candidate: StateDocument,
  storage: Pick<KeyValueStore, 'getItem' | 'setItem' | 'removeItem'> = backend(),
  render: () => void = () => ops.renderApp(),
): true {
  const failure = install(candidate, serialised(candidate), {
    storage,
    key: STORAGE_KEY,
    getState: () => state,
    setState: replaceState,
    afterInstall: render,
  });
  if (!failure) return true;
  try {
    render();
  } catch {
    // The failure that matters is told below.
  }
  if ('rollback' in failure) {
    throw new Error(`Import failed and local rollback also failed: ${messageOf(failure.rollback)}`);
  }
  throw new Error(`Import failed; previous data restored. ${messageOf(failure.cause)}`);
}

export async function importJSON(file: File | null | undefined): Promise<void> {
  if (!file) return;
  if (!rcImportFileSizeAllowed(file.size)) {
    tell('Backup is larger than the 25 MiB import limit.');
    return;
  }
  let text: string;
  try {
    text = await file.text();
  } catch {
    tell('The backup file could not be read.');
    return;
  }
  try {
    const candidate = rcParseAndValidateImportText(text);
    if (!askToConfirm('Import this validated file and replace the current local data?')) return;
    rcInstallValidatedCandidate(candidate);
    toast('Data imported', 'good');
  } catch (error) {
    tell(messageOf(error));
  }
}
