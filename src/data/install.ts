/** How a whole document takes the place of another: live and stored, or not at all. */
import { messageOf } from '../core/errors';
import type { KeyValueStore } from '../core/storage';

type TextStore = Pick<KeyValueStore, 'getItem' | 'setItem' | 'removeItem'>;

export interface InstallPlace<Document> {
  storage: TextStore;
  key: string;
  getState: () => Document;
  setState: (next: Document) => void;
  afterInstall?: () => void;
}

/** What failed, and what failed again when the old text was put back. */
export type InstallFailure = { cause: unknown; rollback?: unknown };

function putBack(storage: TextStore, key: string, text: string | null): void {
  if (storage.getItem(key) === text) return;
  if (text === null) storage.removeItem(key);
  else storage.setItem(key, text);
}

/** Answers nothing when all went well; otherwise the old document is live again. */
export function install<Document>(
  candidate: Document,
  text: string,
  { storage, key, getState, setState, afterInstall }: InstallPlace<Document>,
): InstallFailure | null {
  const heldText = storage.getItem(key);
  const heldState = getState();
  try {
    storage.setItem(key, text);
    setState(candidate);
    afterInstall?.();
    return null;
  } catch (cause) {
    setState(heldState);
    try {
      putBack(storage, key, heldText);
      return { cause };
    } catch (rollback) {
      return { cause, rollback };
    }
  }
}

export function installCandidateTransactional<Document>(candidate: Document, place: InstallPlace<Document>): true {
  const failure = install(candidate, JSON.stringify(candidate), place);
  if (!failure) return true;
  if (!('rollback' in failure)) throw failure.cause;
  throw new Error(`Install failed and rollback failed: ${messageOf(failure.rollback)}`);
}
