import { type IDBPDatabase, type IDBPObjectStore, type IDBPTransaction, openDB } from 'idb';

interface RecordStoreOptions<Index extends string> {
  database: string;
  store: string;
  /** The field, or the combination of fields, by which each index finds records. */
  indexes?: Record<Index, string | string[]>;
  /** The text of the error if the browser has no IndexedDB. */
  unavailable: string;
  /**
   * Keeps the connection open, so that writes still complete while the page closes. Set this for a store that is used
   * regularly, because opening a connection writes to the disk, too.
   */
  staysOpen?: boolean;
}

/**
 * Stored values are typed as `unknown`, because an earlier version may have written them. The caller has to check them.
 */
type Records<Index extends string, Mode extends IDBTransactionMode> = IDBPObjectStore<
  { records: { key: string; value: unknown; indexes: Record<Index, IDBValidKey> } },
  ['records'],
  'records',
  Mode
>;

/**
 * Creates a store for records with an `id`, in its own IndexedDB database. Each read and each write is one
 * transaction, which ends as soon as `work` awaits anything but the store.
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
      // Strict, because a power cut could otherwise take what was written in the last half minute.
      const transaction = (await connection).transaction(options.store, mode, { durability: 'strict' });
      const result = await runTransaction(transaction, work);
      isSound = true;
      return result;
    } finally {
      // Closes the connection, because an open one would block a later version from upgrading the database.
      if (!isSound || !options.staysOpen) close(connection);
    }
  }

  function close(connection: Promise<IDBPDatabase>): void {
    if (kept === connection) kept = null;
    connection.then((database) => database.close()).catch(() => {});
  }

  return {
    read: <Result>(work: (records: Records<Index, 'readonly'>) => Promise<Result>) => run('readonly', work),
    /** Resolves once everything is stored. If `work` fails, nothing is stored. */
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
    // A failed request has already ended the transaction.
  }
  await transaction.done.catch(() => {});
}
