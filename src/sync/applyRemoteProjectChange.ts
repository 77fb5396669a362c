import { useChatStore } from '../chat/chatStore';
import { nowIso } from '../foundation/ids';
import type { Project } from '../foundation/records/project';
import { dbService } from '../persistence/dbService';
import { withRemoteProjectApply } from './remoteApply';
import { objectOf, textOrNull } from './rows/serverValues';
import type { PulledChange } from './syncApi';

/** Takes over a project as it is in the cloud, unless a change of this device still has to get there. */
export async function applyRemoteProjectChange(
  { row_id: id, operation, data }: Pick<PulledChange, 'row_id' | 'operation' | 'data'>,
  isStillCurrent: () => boolean,
  unsyncedIds: ReadonlySet<string>,
): Promise<void> {
  if (!isStillCurrent() || unsyncedIds.has(id)) return;
  if (operation !== 'DELETE' && !data) {
    throw new Error(`[project-pull] ${operation} ${id} is missing its row payload.`);
  }
  const project = toProject(id, objectOf(data));
  if (operation === 'DELETE') await dbService.projects.delete(id);
  // Overwrites the row of a project that is stored already.
  else await dbService.projects.create(project);
  if (!isStillCurrent()) return;
  const { removeRemoteProject, upsertRemoteProject } = useChatStore.getState();
  const isGone = operation === 'DELETE' || project.deletedAt !== null;
  withRemoteProjectApply(() => (isGone ? removeRemoteProject(id) : upsertRemoteProject(project)));
}

function toProject(id: string, row: Record<string, unknown>): Project {
  const createdAt = textOrNull(row.created_at) ?? nowIso();
  return {
    id,
    name: textOrNull(row.name) ?? '',
    description: textOrNull(row.description) ?? '',
    instructions: textOrNull(row.instructions),
    createdAt,
    updatedAt: textOrNull(row.updated_at) ?? createdAt,
    deletedAt: textOrNull(row.deleted_at),
  };
}
