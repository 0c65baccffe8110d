/** The one door to the device's key and value storage. */
import { isRecord } from './json';

export type KeyValueStore = Pick<Storage, 'length' | 'key' | 'getItem' | 'setItem' | 'removeItem' | 'clear'>;

export function memoryStore(entries: Iterable<readonly [string, string]> = []): KeyValueStore {
  const values = new Map(entries);
  return {
    get length() {
      return values.size;
    },
    key: index => [...values.keys()][index] ?? null,
    getItem: key => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, String(value)),
    removeItem: key => void values.delete(key),
    clear: () => values.clear(),
  };
}

export const keysOf = (store: KeyValueStore): string[] =>
  Array.from({ length: store.length }, (_, index) => store.key(index)).filter(key => key !== null);

/** Goes past whatever was put in front of the platform's operations, but finds them anew at every call. */
const bare = (storage: Storage): KeyValueStore => ({
  get length() {
    return storage.length;
  },
  key: index => storage.key(index),
  getItem: key => Storage.prototype.getItem.call(storage, key),
  setItem: (key, value) => Storage.prototype.setItem.call(storage, key, value),
  removeItem: key => Storage.prototype.removeItem.call(storage, key),
  clear: () => Storage.prototype.clear.call(storage),
});

let held: { platform: Storage; bare: KeyValueStore } | null = null;

/** Keeps the platform's storage for the door, whatever becomes of `localStorage`. Null where the browser denies it. */
export function holdPlatformStorage(): Storage | null {
  try {
    held ??= localStorage && { platform: localStorage, bare: bare(localStorage) };
  } catch {
    // Every read and write fails in the same way, and is answered there.
  }
  return held?.platform ?? null;
}

let replacement: KeyValueStore | null = null;
const backing = () => replacement ?? held?.bare ?? globalThis.localStorage;

/** Who hears of every text that the device's storage has been given, as stored. */
export const devicePlaces = {
  /** Null when it was removed. */
  stored(_key: string, _text: string | null) {},
  /** The same text in a shorter form. */
  reshaped(_key: string, _form: string) {},
};

const tellStored = (key: string, text: string | null) => {
  if (!replacement) devicePlaces.stored(key, text);
};

/** The device's own storage: every key, with the text exactly as stored. */
export const device: KeyValueStore = {
  get length() {
    return backing().length;
  },
  key: index => backing().key(index),
  getItem: key => backing().getItem(key),
  setItem(key, value) {
    backing().setItem(key, value);
    tellStored(key, value);
  },
  removeItem(key) {
    backing().removeItem(key);
    tellStored(key, null);
  },
  clear() {
    const keys = keysOf(device);
    backing().clear();
    for (const key of keys) tellStored(key, null);
  },
};

/** Stores what a key holds in another form. */
export function reshapeStored(key: string, form: string): void {
  backing().setItem(key, form);
  if (!replacement) devicePlaces.reshaped(key, form);
}

/** False while built-in checks keep everything in memory. */
export const storesOnDevice = () => replacement === null;

export const isDevice = (store: unknown) => store === device || store === (replacement ?? holdPlatformStorage());

/**
 * What the application reads and writes: plain texts under plain keys.
 * The data room puts its compact forms, and the view of an active workspace, in front of the device.
 */
export let store: KeyValueStore = device;
export const installStore = (next: KeyValueStore) => {
  store = next;
};

/** The record that is stored as JSON under a key; null for anything else, and where it cannot be read. */
export function storedRecord<Stored>(key: string): Stored | null {
  try {
    const value: unknown = JSON.parse(store.getItem(key) ?? 'null');
    return isRecord(value) ? (value as Stored) : null;
  } catch {
    return null;
  }
}

type WriteWatcher = (key: string, text: () => string) => void;
const watchers: WriteWatcher[] = [];

/** Calls the watcher after every successful write with the key and the plain text. */
export const watchWrites = (watcher: WriteWatcher) => {
  watchers.push(watcher);
};
export const announceWrite: WriteWatcher = (key, text) => {
  if (!replacement) for (const watcher of watchers) watcher(key, text);
};

/** Keeps everything in the given store and tells no watcher, until the answered function is called. */
export function replaceDevice(other: KeyValueStore): () => void {
  const before = replacement;
  replacement = other;
  return () => {
    replacement = before;
  };
}

/** Runs built-in checks on a copy in memory, so that they never touch a person's data. */
export function inMemory<T>(work: () => T): T {
  const restore = replaceDevice(memoryStore(keysOf(device).map(key => [key, device.getItem(key) ?? ''])));
  try {
    return work();
  } finally {
    restore();
  }
}
