import { type KeyValueStore, memoryStore, replaceDevice } from '../core/storage';

const quotaError = () => new DOMException('The quota has been exceeded.', 'QuotaExceededError');

export interface FakeStorage extends KeyValueStore {
  /** How many writes were tried. */
  writes: number;
  /** The write of this number, counted from the first, and all later ones fail. */
  failsFrom: number;
  /** Characters of keys and values that fit in. */
  quota: number;
}

/** A storage that can run full, or refuse its n-th write. */
export function fakeStorage(entries: Record<string, string> = {}): FakeStorage {
  const store = memoryStore(Object.entries(entries));
  const sizeWithout = (key: string) => {
    let size = 0;
    for (let index = 0; index < store.length; index += 1) {
      const other = store.key(index)!;
      if (other !== key) size += other.length + store.getItem(other)!.length;
    }
    return size;
  };
  const fake = {
    writes: 0,
    failsFrom: Number.POSITIVE_INFINITY,
    quota: Number.POSITIVE_INFINITY,
    get length() {
      return store.length;
    },
    key: (index: number) => store.key(index),
    getItem: (key: string) => store.getItem(key),
    removeItem: (key: string) => store.removeItem(key),
    clear: () => store.clear(),
    setItem(key: string, value: string) {
      fake.writes += 1;
      const full = sizeWithout(key) + key.length + value.length > fake.quota;
      if (full || fake.writes >= fake.failsFrom) throw quotaError();
      store.setItem(key, value);
    },
  };
  return fake;
}

/** Puts a fake storage in the place of the device's own for the rest of a test. */
export function useStorage(entries: Record<string, string> = {}): FakeStorage {
  const fake = fakeStorage(entries);
  replaceDevice(fake);
  return fake;
}
