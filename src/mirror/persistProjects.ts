import { useChatStore } from '../chat/chatStore';
import { nowIso } from '../foundation/ids';
import type { Project } from '../foundation/records/project';
import { createTaskChain } from '../persistence/createTaskChain';
import { dbService } from '../persistence/dbService';
import { localProfileOwner } from './authorizeLocalProfileAccess';
import type { RecordChange } from './changedRecords';
import { createWriteQueue } from './createWriteQueue';
import { isRemoteProjectApplyActive } from './remoteApply';
import { projectToServerRow } from './rows/projectToServerRow';
import { triggerCloudPush } from './triggerCloudPush';

/** Stores what the user did to a project, and queues it for the cloud. */
export function persistLocalProject({ id, before }: RecordChange<Project>): void {
  if (!isRemoteProjectApplyActive()) queueWrite(id, before);
}

const queueWrite = createWriteQueue<Project | null>('project', createTaskChain(), async (id, before) => {
  const after = useChatStore.getState().projects.find((it) => it.id === id);
  if (after) {
    // Overwrites the row of a project that is stored already.
    await dbService.projects.create(after);
    await queueProject(after, before ? 'UPDATE' : 'INSERT');
  } else if (before) {
    const now = nowIso();
    await dbService.projects.softDelete(id, now, now);
    await queueProject({ ...before, deletedAt: now, updatedAt: now }, 'UPDATE');
  }
});

export async function queueProject(project: Project, operation: 'INSERT' | 'UPDATE'): Promise<void> {
  const userId = localProfileOwner();
  if (!userId) return;
  await dbService.syncLog.append({
    table_name: 'chat.projects',
    row_id: project.id,
    operation,
    payload: JSON.stringify(projectToServerRow(project, userId)),
  });
  triggerCloudPush();
}
