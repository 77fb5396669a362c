/*
 * Converts memories between the record used in the app and their database row, either whole or as
 * a partial change. The ids of related conversations are stored as JSON text, and entries that
 * aren't strings are dropped when they are read.
 */
import type { MemoryChanges, MemoryInput, MemoryRow } from '../../../common/bridge/bridgeTypes';
import type { Memory, MemoryCategory } from '../../foundation/records/memory';
import { definedColumns, parseTextListColumn, whenDefined } from './columns';

export function rowToMemory(row: MemoryRow): Memory {
  return {
    id: row.id,
    scopeType: row.scope_type,
    category: row.category as MemoryCategory,
    content: row.content,
    source: row.source,
    projectId: row.project_id,
    conversationId: row.conversation_id,
    sourceConversationId: row.source_conversation_id,
    relatedConversationIds: parseTextListColumn(row.related_conversation_ids_json),
    conversationCount: row.conversation_count,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    deletedAt: row.deleted_at,
  } satisfies Required<Memory>;
}

/**
 * Optional links become null and a missing count becomes 0, so that every column of the input has
 * a value. `deletedAt` isn't part of the input and is only ever read here.
 */
export function memoryToRow(memory: Memory): Required<MemoryInput> {
  return {
    id: memory.id,
    scope_type: memory.scopeType,
    category: memory.category,
    content: memory.content,
    source: memory.source,
    project_id: memory.projectId ?? null,
    conversation_id: memory.conversationId ?? null,
    source_conversation_id: memory.sourceConversationId ?? null,
    related_conversation_ids_json: JSON.stringify(memory.relatedConversationIds ?? []),
    conversation_count: memory.conversationCount ?? 0,
    created_at: memory.createdAt,
    updated_at: memory.updatedAt,
  };
}

export function memoryUpdateToRow(changes: Partial<Memory>): MemoryChanges {
  // A null link passes through and clears its column, while a missing one leaves it alone. The
  // timestamps aren't among these columns, so a change of `updatedAt` alone gives an empty object.
  return definedColumns<MemoryChanges>({
    scope_type: changes.scopeType,
    category: changes.category,
    content: changes.content,
    source: changes.source,
    project_id: changes.projectId,
    conversation_id: changes.conversationId,
    source_conversation_id: changes.sourceConversationId,
    related_conversation_ids_json: whenDefined(changes.relatedConversationIds, JSON.stringify),
    conversation_count: changes.conversationCount,
  });
}
