import { type IDBPDatabase, type IDBPObjectStore, type IDBPTransaction, openDB } from 'idb';

interface RecordStoreOptions<Index extends string> {
  database: string;
  store: string;
  /** The field, or the fields together, that each index finds records by. */
  indexes?: Record<Index, string | string[]>;
  /** What the error says where the browser has no databases. */
  unavailable: string;
  /** Keeps the connection, so that what is written while the page goes away still arrives. */
  staysOpen?: boolean;
}

/** Whatever was stored earlier comes back as `unknown`, and is checked by who reads it. */
type Records<Index extends string, Mode extends IDBTransactionMode> = IDBPObjectStore<
  { records: { key: string; value: unknown; indexes: Record<Index, IDBValidKey> } },
  ['records'],
  'records',
  Mode
>;

/**
 * Records with an `id`, in a database of the browser that holds nothing else. Each read and each write is one
 * transaction, which ends as soon as `work` waits for anything but the store.
 *
 *     await drafts.write((records) => records.delete(id));
 */
export function createRecordStore<Index extends string = never>(options: RecordStoreOptions<Index>) {
  let kept: Promise<IDBPDatabase> | null = null;

  async function run<Mode extends 'readonly' | 'readwrite', Result>(
    mode: Mode,
    work: (records: Records<Index, Mode>) => Promise<Result>,
  ): Promise<Result> {
    const connection: Promise<IDBPDatabase> = kept ?? open(options, () => close(connection));
    if (options.staysOpen) kept = connection;
    let isSound = false;
    try {
      const result = await runTransaction((await connection).transaction(options.store, mode), work);
      isSound = true;
      return result;
    } finally {
      // Closed again, so that no window is in the way of a later version of the database.
      if (!isSound || !options.staysOpen) close(connection);
    }
  }

  function close(connection: Promise<IDBPDatabase>): void {
    if (kept === connection) kept = null;
    connection.then((database) => database.close()).catch(() => {});
  }

  return {
    read: <Result>(work: (records: Records<Index, 'readonly'>) => Promise<Result>) => run('readonly', work),
    /** Ends when everything is stored. When `work` fails, nothing is. */
    write: <Result>(work: (records: Records<Index, 'readwrite'>) => Promise<Result>) => run('readwrite', work),
  };
}

async function runTransaction<Index extends string, Mode extends 'readonly' | 'readwrite', Result>(
  transaction: IDBPTransaction<unknown, [string], Mode>,
  work: (records: Records<Index, Mode>) => Promise<Result>,
): Promise<Result> {
  try {
    const result = await work(transaction.store as unknown as Records<Index, Mode>);
    await transaction.done;
    return result;
  } catch (error) {
    await rollBack(transaction);
    throw error;
  }
}

async function open({ database, store, indexes, unavailable }: RecordStoreOptions<string>, onBlocking: () => void) {
  if (!globalThis.indexedDB) throw new Error(unavailable);
  return openDB(database, 1, {
    upgrade(created) {
      const records = created.createObjectStore(store, { keyPath: 'id' });
      for (const [name, fields] of Object.entries(indexes ?? {})) records.createIndex(name, fields);
    },
    blocking: onBlocking,
  });
}

async function rollBack(transaction: { abort(): void; done: Promise<void> }): Promise<void> {
  try {
    transaction.abort();
  } catch {
    // A request that failed has ended the transaction already.
  }
  await transaction.done.catch(() => {});
}
