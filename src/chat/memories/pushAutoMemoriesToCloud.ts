import { apiClient } from '../../foundation/api/apiClient';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { Memory } from '../../foundation/records/memory';
import { createTaskChain } from '../../persistence/createTaskChain';
import { dbService } from '../../persistence/dbService';
import { toCloudCategory } from './cloudCategories';
import { memoriesApi } from './memoriesApi';
import { isLocalMemoryId } from './memoryRecords';
import { useMemoryStore } from './memoryStore';

type AccountIdentity = NonNullable<ReturnType<typeof apiClient.captureAccountIdentity>>;

/** One after the other: the next turn may have changed a memory that is still on its way. */
const takeTurn = createTaskChain();

/** The ids under which the cloud knows what was learned or changed here, by those that it had before. */
const newIds = new Map<string, string>();

/** Memories that the cloud has with an older text. */
const changedIds = new Set<string>();

/** Names the memories that the cloud still has, although others have taken their place. */
const OUTDATED_SETTING = 'outdatedCloudMemories';

/** What the cloud doesn't take stays on this machine, and is sent again with what is learned next. Never fails. */
export async function pushAutoMemoriesToCloud(ids: readonly string[]): Promise<void> {
  const identity = apiClient.captureAccountIdentity();
  if (!identity) return;
  const push = (id: string) =>
    takeTurn(async () => {
      if (apiClient.isAccountIdentityCurrent(identity)) await pushMemory(id, identity);
      return true;
    }).catch((error) => {
      console.warn('[memory] cloud push failed (kept local)', error);
      return false;
    });
  for (const id of ids) if (!isLocalMemoryId(id)) changedIds.add(id);
  // What is said while the sync is off stays on this machine, and so does what was learned from it.
  if (!useAppSettingsStore.getState().cloudSyncEnabled) return;
  for (const id of ids) await push(id);

  const tried = new Set(ids);
  // One that is on its way in another turn has its new id by then.
  const findUnsent = () => takeTurn(async () => unsentMemories().find(({ id }) => !tried.has(id))?.id);
  for (let id = await findUnsent(); id !== undefined; id = await findUnsent()) {
    tried.add(id);
    // Those behind it would only wait for the same answer.
    if (!(await push(id))) break;
  }
  await takeTurn(() => deleteOutdatedMemories([], identity)).catch((error) => {
    console.warn('[memory] Could not delete outdated memories in the cloud', error);
  });
}

/** What was learned or changed here and the cloud has not taken, as without a network. */
export function unsentMemories(): Memory[] {
  return useMemoryStore.getState().memories.filter(({ id }) => isLocalMemoryId(id) || changedIds.has(id));
}

export async function readOutdatedMemoryIds(): Promise<string[]> {
  return dbService.isAvailable ? dbService.settings.get<string[]>(OUTDATED_SETTING, []) : [];
}

/** The id that a memory has by now: while a model thinks about it, the cloud may have given it a new one. */
export function currentMemoryId(id: string): string {
  const newId = newIds.get(id);
  return newId ? currentMemoryId(newId) : id;
}

/** The cloud can't change a memory: a new one takes the place of the old. */
async function pushMemory(learnedId: string, expectedAccountIdentity: AccountIdentity): Promise<void> {
  const id = currentMemoryId(learnedId);
  const memory = findMemory(id);
  if (!memory) return;
  const { scopeType, category, content, conversationId, source } = memory;
  const created = await memoriesApi.create(
    {
      content,
      category: toCloudCategory(category),
      conversation_id: scopeType === 'conversation' ? conversationId : null,
      source,
    },
    { expectedAccountIdentity },
  );
  if (!apiClient.isAccountIdentityCurrent(expectedAccountIdentity)) return;
  if (!created.success) throw new Error(created.error.message);

  newIds.set(id, created.data.id);
  const wasDeleted = !findMemory(id) && !findMemory(created.data.id);
  renameMemory(id, created.data.id);
  changedIds.delete(id);
  const outdatedIds = [...(isLocalMemoryId(id) ? [] : [id]), ...(wasDeleted ? [created.data.id] : [])];
  await deleteOutdatedMemories(outdatedIds, expectedAccountIdentity);
}

/** Those that the cloud doesn't delete now are tried again with the next ones, and are not taken over from it meanwhile. */
async function deleteOutdatedMemories(
  addedIds: readonly string[],
  expectedAccountIdentity: AccountIdentity,
): Promise<void> {
  const ids = [...new Set([...(await readOutdatedMemoryIds()), ...addedIds])];
  if (ids.length === 0) return;
  const save = async (left: string[]) => {
    // What can't be stored must not stay in the cloud for that.
    if (dbService.isAvailable) await dbService.settings.set(OUTDATED_SETTING, left).catch(() => {});
  };
  await save(ids);
  const left: string[] = [];
  for (const id of ids) {
    const deleted = await memoriesApi.delete(id, { expectedAccountIdentity });
    if (!deleted.success && deleted.error.code !== 'NOT_FOUND') left.push(id);
  }
  await save(left);
}

function findMemory(id: string): Memory | undefined {
  return useMemoryStore.getState().memories.find((it) => it.id === id);
}

/** The same memory may have arrived by the sync already. */
function renameMemory(id: string, newId: string): void {
  const { memories, setMemories } = useMemoryStore.getState();
  if (!findMemory(id)) return;
  setMemories(memories.filter((it) => it.id !== newId).map((it) => (it.id === id ? { ...it, id: newId } : it)));
}
