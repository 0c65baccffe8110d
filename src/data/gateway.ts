/** `Vq.Storage`: the way of every text to the device and back. */
import { Vq } from '../core/root';
import { announceWrite, device, holdPlatformStorage, installStore, type KeyValueStore, store } from '../core/storage';
import { askBeforeLeaving } from '../page/ask';
import { writeToDevice } from './compact/fit';
import { plainText } from './compact/forms';
import { encodeSync } from './compact/sync-codec';
import { encodeState, UNDO_FORMAT } from './compact/undo-codec';
import { isOutdated } from './disk/copies';
import { documentText } from './document-text';
import { isStateKey, isSyncKey, STORAGE_KEY, SYNC_KEY } from './keys';
import { type RecoveryEntry, recover, recoveryState, unsavedWork } from './recovery/recovery';
import { keyPrefix, readPhysical } from './workspace';

/**
 * Changes that wait for their save count as written already: whoever reads the stored document is given them too, and
 * they do not come back over what was stored, or removed, after them.
 */
export const waitingChanges = { write() {}, drop() {} };

/** The same for the sync client's side document. */
export const waitingSideChanges = { write() {}, drop() {} };

function waitingFor(key: string): typeof waitingChanges | undefined {
  if (key === keyPrefix() + STORAGE_KEY) return waitingChanges;
  return key === keyPrefix() + SYNC_KEY ? waitingSideChanges : undefined;
}

/** The device's storage as everyone but the start-up gate sees it: plain texts in, plain texts out. */
export const deviceTexts: KeyValueStore = {
  get length() {
    return device.length;
  },
  key: index => device.key(index),
  getItem(key) {
    waitingFor(key)?.write();
    return plainText(key, device.getItem(key));
  },
  setItem(key, value) {
    // Another copy of the page has gone on from here, and this one is about to show what that has stored.
    if (isOutdated() && waitingFor(key)) return;
    const text = String(value);
    writeToDevice(key, text);
    waitingFor(key)?.drop();
    announceWrite(key, () => text);
  },
  removeItem(key) {
    device.removeItem(key);
    waitingFor(key)?.drop();
  },
  clear() {
    device.clear();
    waitingChanges.drop();
    waitingSideChanges.drop();
  },
};

export const backend = () => store;

const readRaw = (key = STORAGE_KEY, from = backend()) => from.getItem(key);
const writeRaw = (raw: unknown, key = STORAGE_KEY, to = backend()) => to.setItem(key, String(raw));
const remove = (key = STORAGE_KEY, from = backend()) => from.removeItem(key);

export const gateway = Vq.define('Storage', {
  owner: 'state-11-persistence-gateway',
  key: STORAGE_KEY,
  codec: Object.freeze({
    format: UNDO_FORMAT,
    encode: encodeState,
    decode: (text: string | null) => plainText(STORAGE_KEY, text),
    eligibleKey: isStateKey,
    encodeSync,
    decodeSync: (text: string | null) => plainText(SYNC_KEY, text),
    syncKey: isSyncKey,
  }),
  // Other scripts know the device's texts as the page's own storage.
  backend: () => (store === deviceTexts && holdPlatformStorage()) || store,
  available() {
    try {
      return typeof backend()?.getItem === 'function';
    } catch {
      return false;
    }
  },
  readRaw,
  readPhysical: (key = STORAGE_KEY) => readPhysical(key),
  writeRaw,
  remove,
  readJson(fallback: unknown = null, key = STORAGE_KEY, from = backend()): unknown {
    const text = readRaw(key, from);
    if (text === null) return fallback;
    try {
      return JSON.parse(text);
    } catch {
      return fallback;
    }
  },
  writeJson<T>(value: T, key = STORAGE_KEY, to = backend()): T {
    writeRaw(documentText(value), key, to);
    return value;
  },
  /** Puts the key's text back when the change throws. */
  transaction<T>(mutator: (target: KeyValueStore) => T, key = STORAGE_KEY, target = backend()): T {
    const before = readRaw(key, target);
    try {
      return mutator(target);
    } catch (error) {
      if (before === null) remove(key, target);
      else writeRaw(before, key, target);
      throw error;
    }
  },
  recover: (entry: RecoveryEntry) => recover(entry),
  recoveryState,
});

/** Puts the compact forms in front of the device and asks before unsaved work is left behind. */
export function openStorage(): void {
  installStore(deviceTexts);
  askBeforeLeaving(unsavedWork);
}
