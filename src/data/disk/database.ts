/**
 * The page's own database. The browser keeps what `localStorage` is given in memory, for minutes or more; a transaction
 * here is on the disk when it says that it is complete. Nothing in it can be read at once.
 */

/** What is known of one key of the page's storage. Moments count the transactions; no clock is asked. */
export interface Kept {
  /** When its content last changed. */
  readonly at: number;
  /** When there was last no text before. */
  readonly since: number;
  /** The fingerprint of the text last written under the key in `localStorage`, and when. */
  readonly stored: string | null;
  readonly storedAt: number;
  /** Of a document in pieces, the fingerprint of their lengths. */
  readonly shape?: string;
}

export const MOMENT = 'moment';
/** The moment up to which the storage has been given back what it had lost, for the very next start. */
export const GIVEN_BACK = 'given back';

/** The text of a key: whole as `localStorage` has it, or a document's plain text in numbered pieces and their order. */
export const WHOLE = 'whole';
export const ORDER = 'order';

const STORES = {
  /** `Kept` by key. */
  keys: 'keys',
  /** Texts by key and part. */
  texts: 'texts',
  /** By key, fingerprint and moment, when a text was written to `localStorage`. */
  seen: 'seen',
  facts: 'facts',
} as const;
type StoreName = keyof typeof STORES;

const NAME = 'wenloAndDarts';

export type Tables = Record<StoreName, IDBObjectStore>;

export const answerOf = <Value>(request: IDBRequest<Value>): Promise<Value> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

export async function openDatabase(): Promise<IDBDatabase> {
  const request = indexedDB.open(NAME, 1);
  request.onupgradeneeded = () => {
    for (const name of Object.values(STORES)) request.result.createObjectStore(name);
  };
  return answerOf(request);
}

function begin(database: IDBDatabase, mode: IDBTransactionMode): [IDBTransaction, Tables] {
  const transaction = database.transaction(Object.values(STORES), mode, { durability: 'strict' });
  const tables = Object.values(STORES).map(name => [name, transaction.objectStore(name)]);
  return [transaction, Object.fromEntries(tables) as Tables];
}

export const reading = (database: IDBDatabase): Tables => begin(database, 'readonly')[1];

/** Does all of the work or nothing of it, and answers when it is on the disk. */
export async function writing(
  database: IDBDatabase,
  work: (tables: Tables, transaction: IDBTransaction) => void,
): Promise<void> {
  const [transaction, tables] = begin(database, 'readwrite');
  const done = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  work(tables, transaction);
  return done;
}

/** Every part of a key's text. */
export const partsOf = (key: string): IDBKeyRange => IDBKeyRange.bound([key], [key, []]);

export const noteSeen = ({ seen }: Tables, key: string, print: string, moment: number): void =>
  void seen.put(moment, [key, print, moment]);

/** When a text was first written to `localStorage`; undefined when it never was. */
export const firstSeen = ({ seen }: Tables, key: string, print: string): Promise<number | undefined> =>
  answerOf(seen.get(IDBKeyRange.bound([key, print], [key, print, []])));
