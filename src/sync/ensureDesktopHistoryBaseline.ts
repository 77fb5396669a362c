import { useChatStore } from '../chat/chatStore';
import { conversationsApi } from '../foundation/api/conversationsApi';
import { listAllPages } from '../foundation/api/listAllPages';
import { projectsApi } from '../foundation/api/projectsApi';
import { dbService } from '../persistence/dbService';
import { serializeCloudEntityMutation } from '../persistence/serializeCloudEntityMutation';
import { applyRemoteConversationChange } from './applyRemoteConversationChange';
import { applyRemoteProjectChange } from './applyRemoteProjectChange';
import { persistSyncCursor } from './runPullLoop';
import { storeTogether } from './storeTogether';
import { answerOf, during, isCurrent, type SyncRun } from './syncRun';
import { readUnsyncedIds } from './unsyncedIds';

const baselineKey = (userId: string) => `cloudHistoryBaseline:${userId}`;

/**
 * Setting: the version of the last history baseline. After it, each transcript has to be compared with the cloud once.
 */
export const desktopTranscriptReconcileAnchorKey = (userId: string) => `cloudTranscriptReconcileRequired:${userId}`;

/**
 * Loads the account's projects and conversations on a device that has none yet. `head` is the version of the cloud's
 * log before that, where the pull continues. Messages are loaded when their conversation is opened.
 */
export async function ensureDesktopHistoryBaseline(run: SyncRun, head: number, force = false): Promise<void> {
  if (run.hasHistory && !force) return;
  const known = await during(run, dbService.settings.get(baselineKey(run.userId), -1));
  if (known >= 0 && !force) {
    if (known > run.cursor) await persistSyncCursor(run, known);
  } else {
    const { setWebHistoryStatus } = useChatStore.getState();
    setWebHistoryStatus('loading');
    await hydrateDesktopHistoryBaseline(run).finally(() => setWebHistoryStatus('ready'));
    const keys = ['cloudSyncVersion', baselineKey(run.userId), desktopTranscriptReconcileAnchorKey(run.userId)];
    await during(run, dbService.settings.setMany(Object.fromEntries(keys.map((key) => [key, head]))));
    run.cursor = head;
    console.log(`[cloud-sync] Desktop history baseline complete at version ${head}.`);
  }
  run.hasHistory = true;
}

async function hydrateDesktopHistoryBaseline(run: SyncRun): Promise<void> {
  // Includes deleted ones, which may still exist on this device.
  for (const filter of ['all', 'deleted'] as const) {
    const askedAt = performance.now();
    const failure = `[rest-hydrate] Desktop ${filter} project baseline failed:`;
    const { projects } = await answerOf(run, failure, projectsApi.list({ filter }));
    await takeOver(run, projects, askedAt, applyRemoteProjectChange);
  }
  for (const filter of ['all', 'deleted'] as const) {
    const pages = listAllPages(`Desktop ${filter} conversation baseline`, (page) =>
      conversationsApi.list({ filter, ...page }),
    );
    let askedAt = performance.now();
    for await (const conversations of pages) {
      await takeOver(run, conversations, askedAt, applyRemoteConversationChange);
      askedAt = performance.now();
    }
  }
}

async function takeOver<Row extends { id: string }>(
  run: SyncRun,
  rows: readonly Row[],
  askedAt: number,
  apply: typeof applyRemoteConversationChange,
): Promise<void> {
  await serializeCloudEntityMutation(async () => {
    const unsyncedIds = await during(run, readUnsyncedIds(askedAt));
    await storeTogether(async (writes) => {
      const steps: (() => void)[] = [];
      for (const data of rows) {
        const change = { row_id: data.id, operation: 'UPDATE' as const, data };
        const isStillCurrent = () => isCurrent(run);
        await during(
          run,
          apply(change, isStillCurrent, unsyncedIds, writes, (add) => steps.push(add)),
        );
      }
      for (const step of steps) step();
    });
  });
}
