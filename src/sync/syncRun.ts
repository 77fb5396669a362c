import { signedInUserId } from '../foundation/account/signedInUserId';
import type { ApiEnvelope } from '../foundation/api/apiClient';
import { useAppSettingsStore } from '../foundation/appSettings/appSettingsStore';
import { createTaskChain, type TaskChain } from '../persistence/createTaskChain';

/** One stretch of syncing: from its start for an account until sign-out, or until the user switches sync off. */
export interface SyncRun {
  readonly userId: string;
  /** The version of the last change that was taken over from the cloud. */
  cursor: number;
  isBackfilled: boolean;
  hasHistory: boolean;
  /** The version up to which the account's settings are known; null until they were taken over as a whole. */
  settingsHead: number | null;
  /** The cycle that runs right now. */
  cycle: Promise<boolean> | null;
  /** The push that still waits for its turn. It sends all that there is by then. */
  nextPush: Promise<boolean> | null;
  /** Nothing is sent while an answer is on its way, which would then be older than what this device holds. */
  readonly takeTurn: TaskChain;
}

let currentRun: SyncRun | null = null;

/** Stops a step whose run is over. Nobody has to hear of it. */
export class RunEndedError extends Error {}

export function startRun(userId: string): SyncRun {
  currentRun = {
    userId,
    cursor: 0,
    isBackfilled: false,
    hasHistory: false,
    settingsHead: null,
    cycle: null,
    nextPush: null,
    takeTurn: createTaskChain(),
  };
  return currentRun;
}

export function endRun(): void {
  currentRun = null;
}

export function getCurrentRun(): SyncRun | null {
  return currentRun;
}

export function isCurrent(run: SyncRun): boolean {
  return run === currentRun && useAppSettingsStore.getState().cloudSyncEnabled && signedInUserId() === run.userId;
}

/** Waits, and goes on only in a run that still lasts: whatever arrives later belongs to nobody. */
export async function during<Result>(run: SyncRun, work: Promise<Result>): Promise<Result> {
  const result = await work;
  if (!isCurrent(run)) throw new RunEndedError();
  return result;
}

/** The data that the cloud answers. Fails with the given text and the cloud's own error as its cause. */
export async function answerOf<Data>(
  run: SyncRun,
  failure: string,
  request: Promise<ApiEnvelope<Data>>,
): Promise<Data> {
  const reply = await during(run, request);
  if (!reply.success) throw new Error(failure, { cause: reply.error });
  if (reply.data === undefined) throw new Error(failure, { cause: 'an empty answer' });
  return reply.data;
}
