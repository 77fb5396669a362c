import { useChatStore } from '../chat/chatStore';
import { projectFromRow } from '../chat/projectRows';
import { projectQueue } from '../mirror/persistProjects';
import { withRemoteProjectApply } from '../mirror/remoteApply';
import { dbService } from '../persistence/dbService';
import { serverObject } from './rows/serverValues';
import type { PulledChange } from './syncApi';
import type { UnsyncedIds } from './unsyncedIds';

/** Takes over a project as it is in the cloud, unless a change of this device still has to get there. */
export async function applyRemoteProjectChange(
  { row_id: id, operation, data }: Pick<PulledChange, 'row_id' | 'operation' | 'data'>,
  isStillCurrent: () => boolean,
  unsyncedIds: UnsyncedIds,
): Promise<void> {
  // The user's own changes of projects wait for no turn, so there may be more of them by now.
  const waitingIds = await dbService.syncLog.getUnsyncedRowIds();
  const isWanted = () =>
    isStillCurrent() && !unsyncedIds.has(id) && !waitingIds.includes(id) && !projectQueue.isPending(id);
  if (!isWanted()) return;
  if (operation !== 'DELETE' && !data) {
    throw new Error(`[project-pull] ${operation} ${id} is missing its row payload.`);
  }
  const project = projectFromRow({ ...serverObject(data), id });
  if (operation === 'DELETE') await dbService.projects.delete(id);
  // Overwrites the row of a project that is stored already.
  else await dbService.projects.create(project);
  if (!isWanted()) return;
  const { removeRemoteProject, upsertRemoteProject } = useChatStore.getState();
  const isGone = operation === 'DELETE' || project.deletedAt !== null;
  withRemoteProjectApply(() => (isGone ? removeRemoteProject(id) : upsertRemoteProject(project)));
}
