/** One table of a database. It is opened at first use, and again whenever the browser has closed the connection. */
export interface Table {
  /** Not needed before the others; it tells whether the browser lets the database be used at all. */
  open(): Promise<unknown>;
  /** The answers to all questions of one call, in their order. */
  read<T>(ask: (rows: IDBObjectStore) => IDBRequest<T>[]): Promise<T[]>;
  /** All changes of one call happen, or none. */
  write(change: (rows: IDBObjectStore) => void): Promise<void>;
  /** Changes what it has read, and nothing comes between. */
  readAndWrite<T>(
    ask: (rows: IDBObjectStore) => IDBRequest<T>[],
    change: (rows: IDBObjectStore, answers: T[]) => void,
  ): Promise<void>;
}

export function openTable(databaseName: string, tableName: string): Table {
  let connection: Promise<IDBDatabase> | undefined;
  const forget = () => {
    connection = undefined;
  };

  const connect = () =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(databaseName, 1);
      request.onupgradeneeded = () => request.result.createObjectStore(tableName);
      request.onerror = () => reject(asError(request.error));
      request.onsuccess = () => {
        const database = request.result;
        database.onclose = forget;
        database.onversionchange = () => {
          database.close(); // whoever wants to delete or upgrade it would wait for this page for ever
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
      forget(); // closed without a word
      return begin(mode);
    }
  }

  return {
    open,
    async read(ask) {
      const transaction = await begin('readonly');
      const requests = ask(transaction.objectStore(tableName));
      await end(transaction);
      return requests.map((request) => request.result);
    },
    async write(change) {
      const transaction = await begin('readwrite');
      const ended = end(transaction);
      try {
        change(transaction.objectStore(tableName));
      } catch (error) {
        ended.catch(() => {});
        transaction.abort();
        throw error;
      }
      return ended;
    },
    async readAndWrite(ask, change) {
      const transaction = await begin('readwrite');
      const rows = transaction.objectStore(tableName);
      const requests = ask(rows);
      let failure: { error: unknown } | undefined;
      requests.at(-1)?.addEventListener('success', () => {
        try {
          const answers = requests.map((request) => request.result);
          change(rows, answers);
        } catch (error) {
          failure = { error };
          transaction.abort();
        }
      });
      await end(transaction).catch((error) => {
        throw failure ? failure.error : error;
      });
    },
  };
}

const end = (transaction: IDBTransaction) =>
  new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(asError(transaction.error)); // a full disk shows only here
  });

const asError = (error: DOMException | null) => error ?? new DOMException('The database gave up.', 'AbortError');
