import { signedInUserId } from '../foundation/account/signedInUserId';
import { apiClient } from '../foundation/api/apiClient';
import { isOnline, watchConnection } from '../foundation/api/connection';
import { useAppSettingsStore } from '../foundation/appSettings/appSettingsStore';
import { authorizeLocalProfileAccess } from '../mirror/authorizeLocalProfileAccess';
import { onCloudPushTriggered } from '../mirror/triggerCloudPush';
import { dbService } from '../persistence/dbService';
import { backfillLocalData } from './backfillLocalData';
import { ensureDesktopHistoryBaseline } from './ensureDesktopHistoryBaseline';
import { runPullLoop } from './runPullLoop';
import { runPushLoop } from './runPushLoop';
import { sessionApi } from './sessionApi';
import { synchronizeSettingsSnapshotBaseline } from './settingsSync';
import { syncApi } from './syncApi';
import { answerOf, during, endRun, getCurrentRun, isCurrent, RunEndedError, type SyncRun, startRun } from './syncRun';
import { useSyncStatusStore } from './syncStatusStore';
import { ensureWebHistoryBaseline, resetWebHistoryHydration } from './webHistory';

const SYNC_POLL_INTERVAL_MS = 60_000;
const PUSH_DEBOUNCE_MS = 2_000;

let stopListening: (() => void) | null = null;

/** Starts to sync the signed-in account with the cloud. Never rejects: failed steps are retried. */
export async function initCloudSync(): Promise<void> {
  const userId = signedInUserId();
  if (getCurrentRun() || !userId) return;
  if (!apiClient.hasToken) {
    console.log('[cloud-sync] Not authenticated, skipping cloud sync init.');
    return;
  }
  if (!useAppSettingsStore.getState().cloudSyncEnabled) {
    console.log('[cloud-sync] Disabled by user setting (cloudSyncEnabled=false).');
    setStatus('disabled');
    await sendDeletions(startRun(userId, true));
    return;
  }
  const run = startRun(userId);
  const isOwner = await ownsLocalProfile(userId);
  if (!isCurrent(run)) return;
  if (!isOwner) {
    endRun();
    setStatus('error');
    return;
  }
  console.log('[cloud-sync] Initializing cloud sync...');
  run.cursor = dbService.isAvailable ? await dbService.settings.get('cloudSyncVersion', 0) : 0;
  if (!isCurrent(run)) return;
  stopListening = listen(run);
  setStatus(isOnline() ? 'idle' : 'offline');
  await synchronize(run);
}

/**
 * Sends what the user deletes while sync is off. Otherwise it would stay in the account, and on the other devices.
 * Nothing else is sent or loaded.
 */
async function sendDeletions(run: SyncRun): Promise<void> {
  if (!dbService.isAvailable || !(await ownsLocalProfile(run.userId)) || !isCurrent(run)) return;
  const send = () => void push(run);
  const retryTimer = setInterval(send, SYNC_POLL_INTERVAL_MS);
  const stopTriggers = onCloudPushTriggered(send);
  stopListening = () => {
    clearInterval(retryTimer);
    stopTriggers();
  };
  await push(run);
}

export function stopCloudSync(): void {
  const isOn = getCurrentRun() !== null;
  endRun();
  stopListening?.();
  stopListening = null;
  if (!isOn) return;
  resetWebHistoryHydration();
  setStatus('disabled');
  console.log('[cloud-sync] Stopped.');
}

/** Syncs now, in both directions. Never rejects: the sync status shows a failure. */
export async function forceSync(): Promise<void> {
  const run = getCurrentRun();
  if (run) await synchronize(run);
}

/** Call this after settings sync was switched on: syncs now, including all settings of the account. */
export async function resumeCloudSyncAfterSettingsEnabled(): Promise<void> {
  const run = getCurrentRun();
  if (!run) return;
  await run.cycle;
  run.settingsHead = null;
  await synchronize(run);
}

/**
 * Single flight: applies the changes from the cloud. Resolves to whether that succeeded. Calls during a cycle share its
 * result.
 */
export function runSyncCycle(run: SyncRun): Promise<boolean> {
  if (!isCurrent(run) || !isOnline() || !apiClient.hasToken) return Promise.resolve(false);
  run.cycle ??= run
    .takeTurn(() => attempt(run, () => takeCycle(run)))
    .finally(() => {
      run.cycle = null;
    });
  return run.cycle;
}

/** Local changes are sent even if changes from the cloud can't be applied. */
async function synchronize(run: SyncRun): Promise<void> {
  const isTaken = await runSyncCycle(run);
  const isSent = await push(run);
  // Clears an earlier error, which the push doesn't do if there was nothing to send.
  const { status, markSynced } = useSyncStatusStore.getState();
  if (isTaken && isSent && (status === 'error' || status === 'offline')) markSynced();
}

/** Sends the queued changes. Resolves to whether the cloud has accepted all of them. */
function push(run: SyncRun): Promise<boolean> {
  run.nextPush ??= run.takeTurn(async () => {
    run.nextPush = null;
    let areAllSent = false;
    if (!isCurrent(run) || !isOnline() || !apiClient.hasToken) return false;
    return (
      (await attempt(run, async () => {
        areAllSent = await runPushLoop(run, () => attempt(run, () => takeCycle(run)));
      })) && areAllSent
    );
  });
  return run.nextPush;
}

async function takeCycle(run: SyncRun): Promise<void> {
  await backfillLocalData(run);
  const isSyncingSettings = useAppSettingsStore.getState().settingsSyncEnabled;
  if (isSyncingSettings && run.settingsHead === null) await ensureSettingsBaseline(run, await fetchBootstrapHead(run));
  if (!run.hasHistory) {
    // The pull starts at the head of the history. A later head than that of the settings would skip changes of
    // settings.
    const head = isSyncingSettings ? run.settingsHead : null;
    await ensureHistoryBaseline(run, head ?? (await fetchBootstrapHead(run)));
  }
  await runPullLoop(run, () => rebuild(run));
}

async function rebuild(run: SyncRun): Promise<void> {
  const head = await answerOf(run, '[cloud-sync] Sync status failed:', syncApi.status());
  // The cloud was reset to an earlier state. Upload what it lost, or it would count as deleted by another device.
  if (head < run.cursor) await backfillLocalData(run, true);
  if (useAppSettingsStore.getState().settingsSyncEnabled) await ensureSettingsBaseline(run, head);
  await ensureHistoryBaseline(run, head, true);
}

function ensureHistoryBaseline(...args: Parameters<typeof ensureDesktopHistoryBaseline>): Promise<void> {
  return dbService.isAvailable ? ensureDesktopHistoryBaseline(...args) : ensureWebHistoryBaseline(...args);
}

async function ensureSettingsBaseline(run: SyncRun, head: number): Promise<void> {
  const isTaken = await during(
    run,
    synchronizeSettingsSnapshotBaseline(() => isCurrent(run)),
  );
  if (!isTaken) throw new Error('[cloud-sync] Settings baseline failed.');
  run.settingsHead = head;
}

async function fetchBootstrapHead(run: SyncRun): Promise<number> {
  const { syncVersion } = await answerOf(run, '[cloud-sync] Bootstrap failed:', sessionApi.bootstrap());
  console.log(`[cloud-sync] Bootstrap metadata complete. Server head: ${syncVersion}`);
  return syncVersion;
}

/** Runs a step. Resolves to whether it succeeded. A failure is logged and shown, and the next trigger tries again. */
async function attempt(run: SyncRun, step: () => Promise<void>): Promise<boolean> {
  try {
    await step();
    return isCurrent(run);
  } catch (error) {
    if (error instanceof RunEndedError || !isCurrent(run)) return false;
    if (!run.sendsOnlyDeletions) setStatus(isOnline() ? 'error' : 'offline');
    const { message, cause } = error as Error;
    console.error(message, ...(cause ? [cause] : []));
    return false;
  }
}

function listen(run: SyncRun): () => void {
  let pushTimer: ReturnType<typeof setTimeout> | undefined;
  const pollTimer = setInterval(() => void synchronize(run), SYNC_POLL_INTERVAL_MS);
  const stopTriggers = onCloudPushTriggered((isDeletion) => {
    if (isDeletion) void push(run);
    clearTimeout(pushTimer);
    pushTimer = setTimeout(() => void push(run), PUSH_DEBOUNCE_MS);
  });
  const listeners = new AbortController();
  const { signal } = listeners;
  watchConnection((isBack) => {
    if (isBack) {
      console.log('[cloud-sync] Online — starting sync...');
      void synchronize(run);
    } else {
      console.log('[cloud-sync] Offline — sync paused.');
      setStatus('offline');
    }
  }, signal);
  document.addEventListener(
    'visibilitychange',
    () => {
      if (document.visibilityState === 'visible') void synchronize(run);
    },
    { signal },
  );
  return () => {
    clearInterval(pollTimer);
    clearTimeout(pushTimer);
    stopTriggers();
    listeners.abort();
  };
}

async function ownsLocalProfile(userId: string): Promise<boolean> {
  try {
    if (await authorizeLocalProfileAccess(userId)) return true;
    console.warn('[backfill] Local SQLite profile access is disabled by its account binding.');
  } catch (error) {
    console.error('[backfill] Could not verify local SQLite profile ownership:', error);
  }
  return false;
}

function setStatus(status: 'disabled' | 'idle' | 'offline' | 'error'): void {
  useSyncStatusStore.getState().setStatus(status);
}
