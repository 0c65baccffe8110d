/** How a text gets into a storage that is full: in a compact form of its own, or in room that a document gives up. */
import { device, keysOf, reshapeStored } from '../../core/storage';
import { isRosterJournalKey, isStateKey, isSyncKey } from '../keys';
import { compactForms, hasCompactForms, isCompressed, needsCompression, plainText } from './forms';

export const isFull = (error: unknown): boolean =>
  error instanceof Error && (error.name === 'QuotaExceededError' || error.name === 'NS_ERROR_DOM_QUOTA_REACHED');

/** False when the storage is full; every other failure is thrown. */
function fits(key: string, form: string): boolean {
  try {
    device.setItem(key, form);
    return true;
  } catch (error) {
    if (isFull(error)) return false;
    throw error;
  }
}

function fitsCompact(key: string, text: string): boolean {
  if (!hasCompactForms(key) && !needsCompression(key, text)) return false;
  for (const form of compactForms(key, text)) if (fits(key, form)) return true;
  return false;
}

/** Stores a document in its first form that frees what is wanted, else in its shortest. Answers what was freed. */
function shrink(key: string, stored: string, wanted: number): number {
  try {
    let shortest = stored;
    for (const form of compactForms(key, plainText(key, stored)!)) {
      if (form.length < shortest.length) shortest = form;
      if (stored.length - shortest.length >= wanted) break;
    }
    if (shortest !== stored) reshapeStored(key, shortest);
    return stored.length - shortest.length;
  } catch {
    // The document stays as it is, and the writer hears that the storage is full.
    return 0;
  }
}

/** An open journal is about to be written plain again, and must find its room then. */
function isClosedJournal(key: string): boolean {
  try {
    return isRosterJournalKey(key) && JSON.parse(device.getItem(key)!).committed === true;
  } catch {
    return false;
  }
}

/** A state document makes room for any write. For scores, so do a side document and the copies in a closed journal. */
const givesWay = (key: string, forKey: string): boolean =>
  isStateKey(key) || (hasCompactForms(forKey) && (isSyncKey(key) || isClosedJournal(key)));

/** Shrinks what other keys hold, the longest first, until there is room. False when none could be. */
function makeRoom(forKey: string, wanted: number): boolean {
  const documents = keysOf(device)
    .filter(key => key !== forKey && givesWay(key, forKey))
    .map(key => ({ key, stored: device.getItem(key)! }))
    .filter(({ stored }) => !isCompressed(stored))
    .sort((a, b) => b.stored.length - a.stored.length);
  let freed = 0;
  for (const { key, stored } of documents) {
    if (freed < wanted) freed += shrink(key, stored, wanted - freed);
  }
  return freed > 0;
}

/** Writes the plain text or the first compact form that fits. A failure leaves every key's text as it was. */
export function writeToDevice(key: string, text: string): void {
  // Only to be refused, the plain text of ten seasons takes the browser as long as all the rest of the write.
  const compressFirst = needsCompression(key, text);
  if (compressFirst && fitsCompact(key, text)) return;
  try {
    device.setItem(key, text);
  } catch (error) {
    if (!isFull(error)) throw error;
    if (!compressFirst && fitsCompact(key, text)) return;
    if (makeRoom(key, key.length + text.length) && (fits(key, text) || fitsCompact(key, text))) return;
    throw error;
  }
}
