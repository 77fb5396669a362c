import { apiClient } from '../../foundation/api/apiClient';
import type { Memory } from '../../foundation/records/memory';
import { createTaskChain } from '../../persistence/createTaskChain';
import { toCloudCategory } from './cloudCategories';
import { memoriesApi } from './memoriesApi';
import { isLocalMemoryId } from './memoryRecords';
import { useMemoryStore } from './memoryStore';

/** One after the other: the next turn may have changed a memory that is still on its way. */
const takeTurn = createTaskChain();

/** The ids under which the cloud knows what was learned or changed here, by those that it had before. */
const newIds = new Map<string, string>();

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
  for (const id of ids) await push(id);

  const tried = new Set(ids);
  // One that is on its way in another turn has its new id by then.
  const findUnsent = () => takeTurn(async () => unsentMemories().find(({ id }) => !tried.has(id))?.id);
  for (let id = await findUnsent(); id !== undefined; id = await findUnsent()) {
    tried.add(id);
    // Those behind it would only wait for the same answer.
    if (!(await push(id))) break;
  }
}

/** What was learned here and the cloud has never taken, as without a network. */
export function unsentMemories(): Memory[] {
  return useMemoryStore.getState().memories.filter(({ id }) => isLocalMemoryId(id));
}

/** The id that a memory has by now: while a model thinks about it, the cloud may have given it a new one. */
export function currentMemoryId(id: string): string {
  const newId = newIds.get(id);
  return newId ? currentMemoryId(newId) : id;
}

/** The cloud can't change a memory: a new one takes the place of the old. */
async function pushMemory(
  learnedId: string,
  expectedAccountIdentity: NonNullable<ReturnType<typeof apiClient.captureAccountIdentity>>,
): Promise<void> {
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
  const outdatedIds = [...(isLocalMemoryId(id) ? [] : [id]), ...(wasDeleted ? [created.data.id] : [])];
  for (const outdatedId of outdatedIds) {
    const deleted = await memoriesApi.delete(outdatedId, { expectedAccountIdentity });
    if (!deleted.success) throw new Error(deleted.error.message);
  }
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
