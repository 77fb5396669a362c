import type { Database } from 'better-sqlite3';
import type { MemoryChanges, MemoryInput, MemoryRow } from '../../common/bridge/bridgeTypes';
import { pickChanges, updateRow } from './rowChanges';

const CHANGEABLE_COLUMNS = [
  'scope_type',
  'category',
  'content',
  'source',
  'project_id',
  'conversation_id',
  'source_conversation_id',
  'related_conversation_ids_json',
  'conversation_count',
];

export function createMemoriesRepository(db: Database) {
  const selectLive = (condition: string) =>
    db.prepare<unknown[], MemoryRow>(`
      SELECT * FROM memories WHERE deleted_at IS NULL ${condition} ORDER BY updated_at DESC, created_at DESC
    `);
  const selectAll = selectLive('');
  const selectGlobal = selectLive("AND scope_type = 'global'");
  const selectByConversation = selectLive("AND scope_type = 'conversation' AND conversation_id = ?");
  const selectById = db.prepare<[string], MemoryRow>('SELECT * FROM memories WHERE id = ? AND deleted_at IS NULL');
  const upsert = db.prepare(`
    INSERT INTO memories (
      id, scope_type, category, content, source, project_id, conversation_id, source_conversation_id,
      related_conversation_ids_json, conversation_count, created_at, updated_at
    ) VALUES (
      @id, @scope_type, @category, @content, @source, @project_id, @conversation_id, @source_conversation_id,
      @related_conversation_ids_json, @conversation_count, @created_at, @updated_at
    )
    ON CONFLICT (id) DO UPDATE SET
      scope_type = excluded.scope_type, category = excluded.category, content = excluded.content,
      source = excluded.source, project_id = excluded.project_id, conversation_id = excluded.conversation_id,
      source_conversation_id = excluded.source_conversation_id,
      related_conversation_ids_json = excluded.related_conversation_ids_json,
      conversation_count = excluded.conversation_count, created_at = excluded.created_at,
      updated_at = excluded.updated_at, deleted_at = NULL
  `);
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

    /** Overwrites a memory of that id, and revives a deleted one. */
    create(input: MemoryInput) {
      const now = new Date().toISOString();
      upsert.run({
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
      });
      return getById(input.id);
    },

    update(id: string, changes: MemoryChanges) {
      const columns = pickChanges(changes, CHANGEABLE_COLUMNS);
      if (Object.keys(columns).length > 0) {
        updateRow(db, 'memories', id, { ...columns, updated_at: new Date().toISOString() });
      }
      return getById(id);
    },

    softDelete(id: string): void {
      markDeleted.run({ id, now: new Date().toISOString() });
    },

    delete(id: string): void {
      deleteRow.run(id);
    },
  };
}
