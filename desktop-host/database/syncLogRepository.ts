import type { Database } from 'better-sqlite3';
import type { SyncLogEntry, SyncLogInput } from '../../common/bridge/bridgeTypes';

export type SyncLogRepository = ReturnType<typeof createSyncLogRepository>;

/** The queue of local changes for the cloud. */
export function createSyncLogRepository(db: Database) {
  const insert = db.prepare(`
    INSERT INTO sync_log (table_name, row_id, operation, payload) VALUES (@table_name, @row_id, @operation, @payload)
  `);
  const selectUnsynced = db.prepare<[string | null, number], SyncLogEntry>(`
    SELECT * FROM sync_log
    WHERE synced_at IS NULL AND ifnull(table_name NOT GLOB ? || '*', 1)
    ORDER BY id LIMIT ?
  `);
  const selectUnsyncedRowIds = db
    .prepare<[], string>('SELECT DISTINCT row_id FROM sync_log WHERE synced_at IS NULL')
    .pluck();
  const selectUnsyncedByPrefix = db.prepare<[string, number], SyncLogEntry>(
    "SELECT * FROM sync_log WHERE synced_at IS NULL AND table_name GLOB ? || '*' ORDER BY id LIMIT ?",
  );
  const markEntrySynced = db.prepare('UPDATE sync_log SET synced_at = ? WHERE id = ?');
  const deleteSynced = db.prepare('DELETE FROM sync_log WHERE synced_at IS NOT NULL');

  return {
    /** Returns the id of the last entry. */
    append: db.transaction((...inputs: SyncLogInput[]): number => {
      let id = 0;
      for (const { table_name, row_id, operation, payload = null } of inputs) {
        id = Number(insert.run({ table_name, row_id, operation, payload }).lastInsertRowid);
      }
      return id;
    }),

    /** Leaves out tables whose name begins with `exceptPrefix`. */
    getUnsynced: (limit: number, exceptPrefix: string | null = null) => selectUnsynced.all(exceptPrefix, limit),
    /** Returns the ids of the rows with unsynced entries. */
    getUnsyncedRowIds: () => selectUnsyncedRowIds.all(),
    getUnsyncedByTablePrefix: (prefix: string, limit: number) => selectUnsyncedByPrefix.all(prefix, limit),
    hasUnsyncedByTablePrefix: (prefix: string) => selectUnsyncedByPrefix.get(prefix, 1) !== undefined,

    markSynced: db.transaction((ids: number[]): void => {
      const now = new Date().toISOString();
      for (const id of ids) markEntrySynced.run(now, id);
    }),

    pruneSynced(): void {
      deleteSynced.run();
    },
  };
}
