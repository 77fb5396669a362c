/*
 * Reads and writes the memories table. Each read leaves out rows with a deletion time, so a
 * soft-deleted memory looks like a missing one. Creating writes a complete row built by toRow,
 * while updating writes just the given columns, and both return the row as it is then stored.
 */
import type { Database } from 'better-sqlite3';
import type { MemoryChanges, MemoryInput, MemoryRow } from '../../common/bridge/bridgeTypes';
import { pickChanges, updateRow, upsertSql } from './rowChanges';

/**
 * The check against MemoryChanges makes the compiler report a column that is missing here or
 * doesn't belong. Other keys, such as id or deleted_at, are not offered for a change.
 */
const CHANGEABLE_COLUMNS = Object.keys({
  scope_type: true,
  category: true,
  content: true,
  source: true,
  project_id: true,
  conversation_id: true,
  source_conversation_id: true,
  related_conversation_ids_json: true,
  conversation_count: true,
} satisfies Record<keyof MemoryChanges, true>);

export function createMemoriesRepository(db: Database) {
  // The condition becomes part of the SQL text, so it must be a constant. Values go through
  // placeholders.
  const selectLive = (condition: string) =>
    db.prepare<unknown[], MemoryRow>(`
      SELECT * FROM memories WHERE deleted_at IS NULL ${condition} ORDER BY updated_at DESC, created_at DESC
    `);
  const selectAll = selectLive('');
  const selectGlobal = selectLive("AND scope_type = 'global'");
  const selectByConversation = selectLive("AND scope_type = 'conversation' AND conversation_id = ?");
  const selectById = db.prepare<[string], MemoryRow>('SELECT * FROM memories WHERE id = ? AND deleted_at IS NULL');
  // The sample memory only supplies the column names, so the statement and the rows bound to it
  // can't drift apart.
  const upsert = db.prepare(upsertSql('memories', Object.keys(toRow({ id: '', category: '', content: '' }))));
  const markDeleted = db.prepare(
    'UPDATE memories SET deleted_at = @now, updated_at = @now WHERE id = @id AND deleted_at IS NULL',
  );
  const deleteRow = db.prepare('DELETE FROM memories WHERE id = ?');

  const getById = (id: string) => selectById.get(id) ?? null;

  return {
    getById,
    list: () => selectAll.all(),
    listGlobal: () => selectGlobal.all(),
    listByConversation: (conversationId: string) => selectByConversation.all(conversationId),

    /** Overwrites a memory with the same id, and restores a deleted one. */
    create(input: MemoryInput) {
      upsert.run(toRow(input));
      return getById(input.id);
    },

    update(id: string, changes: MemoryChanges) {
      const columns = pickChanges(changes, CHANGEABLE_COLUMNS);
      // Without a column to change, updated_at stays as it is, and the memory keeps its place in
      // the lists.
      if (Object.keys(columns).length > 0) {
        updateRow(db, 'memories', id, { ...columns, updated_at: new Date().toISOString() });
      }
      return getById(id);
    },

    // A second call changes nothing, so the time of the first deletion is kept.
    softDelete(id: string): void {
      markDeleted.run({ id, now: new Date().toISOString() });
    },

    // Removes the row itself, whether or not it was soft-deleted before.
    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}

function toRow(input: MemoryInput): MemoryRow {
  // Taken once, so a new memory without given times has equal values for both.
  const now = new Date().toISOString();
  return {
    id: input.id,
    scope_type: input.scope_type ?? 'global',
    category: input.category,
    content: input.content,
    source: input.source ?? 'auto',
    project_id: input.project_id ?? null,
    conversation_id: input.conversation_id ?? null,
    source_conversation_id: input.source_conversation_id ?? null,
    related_conversation_ids_json: input.related_conversation_ids_json ?? '[]',
    conversation_count: input.conversation_count ?? 0,
    created_at: input.created_at ?? now,
    updated_at: input.updated_at ?? now,
    deleted_at: null,
  };
}
