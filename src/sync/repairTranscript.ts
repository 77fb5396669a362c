import { useChatStore } from '../chat/chatStore';
import type { ApiError } from '../foundation/api/apiClient';
import { conversationsApi } from '../foundation/api/conversationsApi';
import { listAllPages } from '../foundation/api/listAllPages';
import { messagesApi, type ServerMessageRow } from '../foundation/api/messagesApi';
import { messageSyncLogEntry } from '../mirror/messageSyncLog';
import { withRemoteConversationApply } from '../mirror/remoteApply';
import { dbService } from '../persistence/dbService';
import { serializeCloudEntityMutation } from '../persistence/serializeCloudEntityMutation';
import { applyRemoteConversationChange } from './applyRemoteConversationChange';
import { applyRemoteMessage } from './applyRemoteMessage';
import { runSyncCycle } from './cloudSync';
import { desktopTranscriptReconcileAnchorKey } from './ensureDesktopHistoryBaseline';
import { ensureLocalBackfillBeforeTranscriptRepair } from './ensureLocalBackfillBeforeTranscriptRepair';
import { queueForCloud } from './queueForCloud';
import { serverRowToLocalMessage } from './rows/serverRowToLocalMessage';
import { answerOf, during, getCurrentRun, isCurrent, type SyncRun } from './syncRun';
import { hasUnsyncedMessages, readUnsyncedIds } from './unsyncedIds';

const reconciledKey = (userId: string, conversationId: string) =>
  `cloudTranscriptReconciled:${userId}:${conversationId}`;

const runningRepairs = new Map<string, Promise<boolean>>();

/**
 * Reconciliation: brings a conversation's messages from the cloud when some are missing here, and once after each new
 * history baseline, which tells nothing of messages. Never fails; without an answer of the cloud it gives false, and
 * the messages stay as they are.
 */
export function repairTranscript(conversationId: string, isIncomplete: boolean): Promise<boolean> {
  const running = runningRepairs.get(conversationId);
  if (running) return running;
  const repair = startRepair(conversationId, isIncomplete).finally(() => runningRepairs.delete(conversationId));
  runningRepairs.set(conversationId, repair);
  return repair;
}

async function startRepair(conversationId: string, isIncomplete: boolean): Promise<boolean> {
  const run = getCurrentRun();
  const conversation = useChatStore.getState().conversations.find((it) => it.id === conversationId);
  if (conversation?.storageScope !== 'cloud' || conversation.ephemeral) return true;
  if (!run) return false;
  try {
    const anchor = await during(run, getDesktopTranscriptReconcileAnchor(run.userId, conversationId));
    if (anchor === null && !isIncomplete) return true;
    if (!(await during(run, ensureLocalBackfillBeforeTranscriptRepair()))) return false;
    await hydrateDesktopMessagesForConversation(run, conversationId, anchor);
    return true;
  } catch (error) {
    const { cause } = error as { cause?: Partial<ApiError> };
    // A new conversation may not have reached the cloud yet.
    if (cause?.code === 'NOT_FOUND' || !isCurrent(run)) return true;
    console.error(`[rest-hydrate] Desktop transcript apply failed for ${conversationId}:`, error);
    return false;
  }
}

/** The baseline with which the transcript has not been compared yet; null when there is none. */
async function getDesktopTranscriptReconcileAnchor(userId: string, conversationId: string): Promise<number | null> {
  const [required, reconciled] = await Promise.all([
    dbService.settings.get(desktopTranscriptReconcileAnchorKey(userId), -1),
    dbService.settings.get(reconciledKey(userId, conversationId), -1),
  ]);
  return required >= 0 && reconciled < required ? required : null;
}

async function hydrateDesktopMessagesForConversation(
  run: SyncRun,
  conversationId: string,
  anchor: number | null,
): Promise<void> {
  let askedAt = performance.now();
  const confirmedIds = await during(run, readConfirmedIds(conversationId));
  const pages = listAllPages<ServerMessageRow>(`transcript ${conversationId}`, (page) =>
    messagesApi.list(conversationId, { ...page, direction: 'asc' }),
  );
  const cloudIds = new Set<string>();
  for await (const page of pages) {
    for (const { id } of page) cloudIds.add(id);
    // One page at a time, so that what the user writes meanwhile doesn't wait for all of them.
    const pageAskedAt = askedAt;
    await serializeCloudEntityMutation(() => takeOver(run, page, pageAskedAt));
    askedAt = performance.now();
  }
  const isEmptied = anchor !== null && cloudIds.size === 0 && confirmedIds.size > 0;
  // The log tells which of them were deleted since the baseline.
  if (isEmptied && !(await takeLog(run))) return;
  await serializeCloudEntityMutation(async () => {
    if (anchor !== null) {
      // A cloud that knows no message of the conversation rather lost them than that each was deleted.
      if (cloudIds.size > 0) await removeDeletedElsewhere(run, conversationId, cloudIds, confirmedIds);
      else await sendAgain(run, conversationId, confirmedIds);
      await during(run, dbService.settings.set(reconciledKey(run.userId, conversationId), anchor));
    }
  });
  if (await during(run, isMiscounted(conversationId))) await takeConversation(run, conversationId);
}

async function takeLog(run: SyncRun): Promise<boolean> {
  // One that already runs may have asked too early.
  await during(run, Promise.resolve(run.cycle));
  return during(run, runSyncCycle(run));
}

async function takeOver(run: SyncRun, rows: readonly ServerMessageRow[], askedAt: number): Promise<void> {
  const unsyncedIds = await during(run, readUnsyncedIds(askedAt));
  for (const data of rows) {
    if (!serverRowToLocalMessage({ ...data })) continue;
    const change = { row_id: data.id, operation: 'INSERT' as const, data };
    await during(
      run,
      applyRemoteMessage(change, () => isCurrent(run), unsyncedIds),
    );
  }
}

/** The messages that the cloud surely had before it is asked for them. */
async function readConfirmedIds(conversationId: string): Promise<Set<string>> {
  const stored = await dbService.messages.listStates(conversationId);
  const unsyncedIds = await readUnsyncedIds(performance.now());
  // One that never settled was never sent, nor was a reply of the cloud that broke off on its way here.
  const isConfirmed = ({ id, status }: (typeof stored)[number]) =>
    (status === 'complete' || status === 'stopped') && !unsyncedIds.has(id);
  return new Set(stored.filter(isConfirmed).map(({ id }) => id));
}

/** Removes only what the cloud had once and has no longer. What was written meanwhile is not in its answer yet. */
async function removeDeletedElsewhere(
  run: SyncRun,
  conversationId: string,
  cloudIds: ReadonlySet<string>,
  confirmedIds: ReadonlySet<string>,
): Promise<void> {
  const stored = await during(run, dbService.messages.listStates(conversationId));
  const kept = stored.filter(({ id }) => cloudIds.has(id) || !confirmedIds.has(id)).map(({ id }) => id);
  const { removedIds } = await during(run, dbService.messages.reconcileRemoteSnapshot(conversationId, kept));
  const { removeRemoteMessage } = useChatStore.getState();
  withRemoteConversationApply(() => {
    for (const id of removedIds) removeRemoteMessage(id, conversationId);
  });
}

async function sendAgain(run: SyncRun, conversationId: string, ids: ReadonlySet<string>): Promise<void> {
  const stored = await during(run, dbService.messages.listByConversation(conversationId));
  for (const message of stored.filter(({ id }) => ids.has(id))) {
    await during(run, queueForCloud(messageSyncLogEntry(message, 'INSERT', run.userId)));
  }
}

/** A killed app may have counted messages that it never stored, and put the conversation where the last one was sent. */
async function isMiscounted(conversationId: string): Promise<boolean> {
  const shown = useChatStore.getState().conversations.find((it) => it.id === conversationId);
  if (!shown || shown.messageCount === (await dbService.messages.count(conversationId))) return false;
  return !(await hasUnsyncedMessages(conversationId));
}

/** The cloud knows the place that all devices show. It doesn't count messages that stay here, nor those of a new chat. */
async function takeConversation(run: SyncRun, conversationId: string): Promise<void> {
  const askedAt = performance.now();
  const failure = '[rest-hydrate] Desktop conversation failed:';
  const row = await answerOf(run, failure, conversationsApi.get(conversationId));
  await serializeCloudEntityMutation(async () => {
    const unsyncedIds = await during(run, readUnsyncedIds(askedAt));
    const message_count = await during(run, dbService.messages.count(conversationId));
    const change = { row_id: conversationId, operation: 'UPDATE' as const, data: { ...row, message_count } };
    await during(
      run,
      applyRemoteConversationChange(change, () => isCurrent(run), unsyncedIds),
    );
  });
}
