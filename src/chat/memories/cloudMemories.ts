import { apiClient } from '../../foundation/api/apiClient';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { Memory } from '../../foundation/records/memory';
import { dbService } from '../../persistence/dbService';
import { isDeletedSince } from '../deletions';
import { fromCloudCategory, toCloudCategory } from './cloudCategories';
import { type CloudMemoryRow, memoriesApi } from './memoriesApi';
import { isDuplicateAutoMemory } from './memoryRecords';
import { useMemoryStore } from './memoryStore';
import { pushAutoMemoriesToCloud, readOutdatedMemoryIds } from './pushAutoMemoriesToCloud';

interface RemoteMemoryChange {
  row_id: string;
  operation: 'INSERT' | 'UPDATE' | 'DELETE';
  data?: unknown;
}

/** Returns whether the account for which the work was started is still the current one. */
type IsActive = () => boolean;

/** Whether the changes of this table in the cloud's log are memories. */
export function isSyncedMemoryRow(tableName: string): boolean {
  return tableName === 'memories' || tableName === 'memory.items';
}

/** Applies a change that was made on another device. Rejects if the change is invalid. */
export async function applyRemoteMemoryChange(
  change: RemoteMemoryChange,
  isActive: IsActive = () => true,
): Promise<void> {
  if (!isActive()) return;
  const { row_id: id, operation, data } = change;
  if (operation !== 'DELETE' && !data) {
    throw new Error(`[memory-sync] ${operation} ${id} is missing its row payload.`);
  }
  if (operation === 'DELETE' || (data as Partial<CloudMemoryRow>).deleted_at) {
    if (dbService.isAvailable) await dbService.memories.softDelete(id);
    if (isActive()) useMemoryStore.getState().deleteMemory(id);
    return;
  }
  const memory = cloudMemoryToMemoryItem(validateCloudMemoryRow(id, data as Partial<CloudMemoryRow>));
  if (isChangedHere(memory)) return;
  if (dbService.isAvailable) await dbService.memories.create(memory);
  if (isActive()) await mergeIntoStore([memory]);
}

/**
 * Loads the account's memories from the cloud, then uploads those that are missing there. If the cloud doesn't respond,
 * the store stays as it is. Never rejects.
 */
export async function hydrateGlobalMemoriesFromCloud(isActive: IsActive = () => true): Promise<void> {
  if (!apiClient.hasToken || !isActive()) return;
  try {
    const askedAt = performance.now();
    const reply = await memoriesApi.list();
    if (!reply.success || !isActive()) return;
    const outdatedIds = await readOutdatedMemoryIds();
    const known = reply.data.memories
      .filter((row) => !row.deleted_at && !outdatedIds.includes(row.id))
      .filter(({ conversation_id: id }) => !id || !isDeletedSince(id, askedAt))
      .map(cloudMemoryToMemoryItem);
    const changed = known.filter(isChangedHere);
    const memories = known.filter((memory) => !changed.includes(memory));
    for (const memory of memories) {
      if (dbService.isAvailable) await dbService.memories.create(memory);
      if (!isActive()) return;
    }
    await mergeIntoStore(memories);
    if (isActive() && useAppSettingsStore.getState().memoryEnabled) {
      await pushAutoMemoriesToCloud(changed.map(({ id }) => id));
    }
  } catch (error) {
    console.warn('[memory] cloud hydrate failed (store left empty)', error);
  }
}

export function cloudMemoryToMemoryItem(row: CloudMemoryRow): Memory {
  const scopeType = row.scope === 'conversation' ? 'conversation' : 'global';
  const conversationId = scopeType === 'conversation' ? (row.conversation_id ?? null) : null;
  return {
    id: row.id,
    scopeType,
    category: fromCloudCategory(row.category),
    content: row.content,
    source: row.source === 'manual' ? 'manual' : 'auto',
    projectId: null,
    conversationId,
    sourceConversationId: conversationId,
    relatedConversationIds: conversationId ? [conversationId] : [],
    conversationCount: conversationId ? 1 : 0,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
  };
}

/** Returns the memory as the cloud would store it. */
export function memoryToCloudRow(memory: Memory, userId: string): CloudMemoryRow {
  return {
    id: memory.id,
    user_id: userId,
    conversation_id: memory.scopeType === 'conversation' ? memory.conversationId : null,
    category: toCloudCategory(memory.category),
    scope: memory.scopeType,
    content: memory.content,
    source: memory.source,
    importance: 1,
    created_at: memory.createdAt,
    updated_at: memory.updatedAt,
    deleted_at: null,
  };
}

function validateCloudMemoryRow(rowId: string, row: Partial<CloudMemoryRow>): CloudMemoryRow {
  const id = typeof row.id === 'string' ? row.id : rowId;
  const { content, category, created_at, updated_at } = row;
  const isComplete = [id, content, category, created_at, updated_at].every((it) => typeof it === 'string');
  if (!isComplete) throw new Error(`[memory-sync] Invalid server row for memory ${rowId}.`);
  return { ...row, id } as CloudMemoryRow;
}

/** Whether this device has a newer text of the memory, which the cloud doesn't have yet. */
function isChangedHere({ id, content, updatedAt }: Memory): boolean {
  const known = useMemoryStore.getState().memories.find((it) => it.id === id);
  return known !== undefined && known.content !== content && known.updatedAt > updatedAt;
}

/**
 * Adds the cloud's memories to the store. They replace those with the same id, and local ones with the same content.
 */
async function mergeIntoStore(incoming: readonly Memory[]): Promise<void> {
  const byId = new Map(useMemoryStore.getState().memories.map((memory) => [memory.id, memory]));
  for (const memory of incoming) byId.set(memory.id, memory);
  const all = [...byId.values()];
  const superseded = all.filter((candidate) => incoming.some((memory) => isDuplicateAutoMemory(candidate, memory)));
  useMemoryStore.getState().setMemories(all.filter((memory) => !superseded.includes(memory)));
  if (dbService.isAvailable) await Promise.all(superseded.map(({ id }) => retire(id)));
}

async function retire(id: string): Promise<void> {
  try {
    await dbService.memories.softDelete(id);
  } catch (error) {
    console.warn('[memory] failed to retire superseded local row', error);
  }
}
