import type { Database } from 'better-sqlite3';
import type { SyncLogEntry, SyncLogInput } from '../../common/bridge/bridgeTypes';

export type SyncLogRepository = ReturnType<typeof createSyncLogRepository>;

/** False for the messages of deleted conversations. They are only sent if another device restores the conversation. */
const IS_SENDABLE = `
  NOT (table_name = 'chat.messages' AND operation <> 'DELETE' AND EXISTS (
    SELECT 1 FROM messages JOIN conversations ON conversations.id = messages.conversation_id
    WHERE messages.id = sync_log.row_id AND conversations.deleted_at IS NOT NULL
  ))
`;

/** The queue of local changes for the cloud. */
export function createSyncLogRepository(db: Database) {
  const insert = db.prepare(`
    INSERT INTO sync_log (table_name, row_id, operation, payload) VALUES (@table_name, @row_id, @operation, @payload)
  `);
  const selectUnsynced = (condition: string) =>
    db.prepare<[string | null, number], SyncLogEntry>(`
      SELECT * FROM sync_log
      WHERE synced_at IS NULL AND ifnull(table_name NOT GLOB ? || '*', 1) AND ${condition}
      ORDER BY id LIMIT ?
    `);
  const selectSendable = selectUnsynced(IS_SENDABLE);
  // Doesn't parse the payloads of messages: they can be many, and their deletions have none.
  const selectDeletions = selectUnsynced(`
    (operation = 'DELETE' OR table_name <> 'chat.messages' AND json_valid(payload)
      AND json_extract(payload, '$.deleted_at') IS NOT NULL)
  `);
  const selectUnsyncedRowIds = db
    .prepare<[], string>('SELECT DISTINCT row_id FROM sync_log WHERE synced_at IS NULL')
    .pluck();
  const selectUnsyncedByPrefix = db.prepare<[string, number], SyncLogEntry>(
    "SELECT * FROM sync_log WHERE synced_at IS NULL AND table_name GLOB ? || '*' ORDER BY id LIMIT ?",
  );
  const selectRepeated = db.prepare<[], { first: number; last: number; table_name: string; row_id: string }>(`
    SELECT min(id) AS first, max(id) AS last, table_name, row_id FROM sync_log
    WHERE synced_at IS NULL AND table_name GLOB 'chat.*' GROUP BY table_name, row_id HAVING count(*) > 1
  `);
  const updateInsertion = db.prepare(`
    UPDATE sync_log SET payload = (SELECT payload FROM sync_log WHERE id = @last) WHERE id = @first
  `);
  // A deletion has no payload, and needs no insertion before it.
  const deleteRepeated = db.prepare(`
    DELETE FROM sync_log
    WHERE synced_at IS NULL AND table_name = @table_name AND row_id = @row_id AND id < @last
      AND NOT (id = @first AND operation = 'INSERT' AND payload IS NOT NULL)
  `);
  const setSentAt = db.prepare<{ id: number; sentAt: string | null }, SyncLogEntry>(`
    UPDATE sync_log SET sent_at = CASE WHEN @sentAt IS NULL THEN NULL ELSE ifnull(sent_at, @sentAt) END
    WHERE id = @id AND (@sentAt IS NULL OR ${IS_SENDABLE}) RETURNING *
  `);
  const selectUnsyncedOfRows = db.prepare<[string], SyncLogEntry>(
    'SELECT * FROM sync_log WHERE synced_at IS NULL AND row_id IN (SELECT value FROM json_each(?)) ORDER BY id',
  );
  const deleteUnsynced = db.prepare('DELETE FROM sync_log WHERE synced_at IS NULL AND table_name = ? AND row_id = ?');
  const markEntrySynced = db.prepare('UPDATE sync_log SET synced_at = ? WHERE id = ?');
  const confirmDeletions = ['conversations', 'messages', 'projects'].map((table) =>
    db.prepare(`
      UPDATE ${table} SET deleted_at = ? WHERE deleted_at IS NOT NULL
        AND id = (SELECT row_id FROM sync_log WHERE id = ? AND table_name = 'chat.${table}')
    `),
  );
  const deleteSynced = db.prepare('DELETE FROM sync_log WHERE synced_at IS NOT NULL');

  const append = db.transaction((...inputs: SyncLogInput[]): number => {
    let id = 0;
    for (const { table_name, row_id, operation, payload = null } of inputs) {
      id = Number(insert.run({ table_name, row_id, operation, payload }).lastInsertRowid);
    }
    return id;
  });

  return {
    /** Returns the id of the last entry. */
    append,

    /** Leaves out tables whose name begins with `exceptPrefix`, and the messages of deleted conversations. */
    getUnsynced: (limit: number, exceptPrefix: string | null = null, onlyDeletions = false) =>
      (onlyDeletions ? selectDeletions : selectSendable).all(exceptPrefix, limit),
    /** Returns the ids of the rows with unsynced entries. */
    getUnsyncedRowIds: () => selectUnsyncedRowIds.all(),
    getUnsyncedByTablePrefix: (prefix: string, limit: number) => selectUnsyncedByPrefix.all(prefix, limit),
    hasUnsyncedByTablePrefix: (prefix: string) => selectUnsyncedByPrefix.get(prefix, 1) !== undefined,

    /**
     * Leaves only the latest state of each row, so that no text is sent that the user has changed since. The insertion
     * of a row stays in its place, because other rows refer to it.
     */
    compact: db.transaction((): void => {
      for (const repeated of selectRepeated.all()) {
        updateInsertion.run(repeated);
        deleteRepeated.run(repeated);
      }
    }),

    /** Returns the entries that may still be sent. With null, they count as never sent. */
    markSent: db.transaction((ids: number[], sentAt: string | null): SyncLogEntry[] =>
      ids.flatMap((id) => setSentAt.get({ id, sentAt }) ?? []),
    ),

    getUnsyncedOfRows: (rowIds: string[]) => selectUnsyncedOfRows.all(JSON.stringify(rowIds)),

    /** Queues a deletion in place of all changes of the row. What was deleted must not be sent. */
    appendDeletion(entry: SyncLogInput): void {
      deleteUnsynced.run(entry.table_name, entry.row_id);
      append(entry);
    },

    markSynced: db.transaction((ids: number[]): void => {
      const now = new Date().toISOString();
      for (const id of ids) {
        markEntrySynced.run(now, id);
        // What was deleted is purged some time after the cloud has confirmed it.
        for (const confirmDeletion of confirmDeletions) confirmDeletion.run(now, id);
      }
    }),

    pruneSynced(): void {
      deleteSynced.run();
    },
  };
}
