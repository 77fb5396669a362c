import { useChatStore } from '../chat/chatStore';
import { projectFromRow } from '../chat/projectRows';
import { withRemoteProjectApply } from '../mirror/remoteApply';
import { dbService } from '../persistence/dbService';
import { objectOf } from './rows/serverValues';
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
  const project = projectFromRow({ ...objectOf(data), id });
  if (operation === 'DELETE') await dbService.projects.delete(id);
  // Overwrites the row of a project that is stored already.
  else await dbService.projects.create(project);
  if (!isStillCurrent()) return;
  const { removeRemoteProject, upsertRemoteProject } = useChatStore.getState();
  const isGone = operation === 'DELETE' || project.deletedAt !== null;
  withRemoteProjectApply(() => (isGone ? removeRemoteProject(id) : upsertRemoteProject(project)));
}
