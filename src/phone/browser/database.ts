import { events } from './events.ts';

/** Posted when the phone has no room left, so that the app can tell the user. The write that met it fails all the same. */
export const STORAGE_FULL_EVENT = 've_storage_full';

/** An IndexedDB object store. It is opened at first use, and again whenever the browser has closed the connection. */
export interface Table {
  /** Optional: shows whether the browser lets the database be used at all. */
  open(): Promise<unknown>;
  read<T>(work: Work<T>): Promise<T>;
  /** Reads and writes of the work are one transaction. */
  write<T>(work: Work<T>): Promise<T>;
}

/** Await nothing but `answerTo` inside, or IndexedDB commits the transaction early. */
type Work<T> = (rows: IDBObjectStore) => T | Promise<T>;

/** Pages that know only a lower version can no longer open the database. */
export function openTable(databaseName: string, tableName: string, version = 1): Table {
  let connection: Promise<IDBDatabase> | undefined;
  const forget = () => {
    connection = undefined;
  };

  const connect = () =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(databaseName, version);
      request.onupgradeneeded = ({ oldVersion }) => oldVersion === 0 && request.result.createObjectStore(tableName);
      request.onerror = () => reject(asError(request.error));
      request.onsuccess = () => {
        const database = request.result;
        database.onclose = forget;
        database.onversionchange = () => {
          database.close(); // or this page would block an IndexedDB upgrade or deletion for ever
          forget();
        };
        resolve(database);
      };
    });

  async function open(): Promise<IDBDatabase> {
    connection ??= connect();
    const mine = connection;
    try {
      return await mine;
    } catch (error) {
      if (connection === mine) forget(); // the next call tries again
      throw error;
    }
  }

  async function begin(mode: IDBTransactionMode): Promise<IDBTransaction> {
    const database = await open();
    try {
      return database.transaction(tableName, mode);
    } catch (error) {
      if ((error as Error).name !== 'InvalidStateError') throw error;
      forget(); // the browser has closed it without an event
      return begin(mode);
    }
  }

  async function run<T>(mode: IDBTransactionMode, work: Work<T>): Promise<T> {
    const transaction = await begin(mode);
    const ended = end(transaction);
    ended.catch(() => {}); // when the work fails too, that says more
    let result: T;
    try {
      result = await work(transaction.objectStore(tableName));
    } catch (error) {
      if (!transaction.error) transaction.abort();
      throw error;
    }
    if (mode === 'readonly') return result;
    transaction.commit(); // otherwise it would wait for one more event
    await ended;
    return result;
  }

  async function write<T>(work: Work<T>): Promise<T> {
    try {
      return await run('readwrite', work);
    } catch (error) {
      if ((error as Error).name === 'QuotaExceededError') events.emit(STORAGE_FULL_EVENT);
      throw error;
    }
  }

  return { open, read: (work) => run('readonly', work), write };
}

export const answerTo = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(asError(request.error));
  });

const end = (transaction: IDBTransaction) =>
  new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(asError(transaction.error)); // a full disk shows only here
  });

const asError = (error: DOMException | null) => error ?? new DOMException('The database gave up.', 'AbortError');
