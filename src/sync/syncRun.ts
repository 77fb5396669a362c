import { signedInUserId } from '../foundation/account/signedInUserId';
import type { ApiEnvelope } from '../foundation/api/apiClient';
import { useAppSettingsStore } from '../foundation/appSettings/appSettingsStore';
import { createTaskChain, type TaskChain } from '../persistence/createTaskChain';

/** The state of syncing for one account, from its start until sign-out, or until the user switches sync on or off. */
export interface SyncRun {
  readonly userId: string;
  /** Set while the user has switched sync off. What the user deletes is still deleted in the cloud. */
  readonly sendsOnlyDeletions: boolean;
  /** The version of the last change from the cloud that was applied. */
  cursor: number;
  isBackfilled: boolean;
  hasHistory: boolean;
  /** The version up to which the account's settings are known. Null until all of them have been loaded. */
  settingsHead: number | null;
  /** The running cycle. */
  cycle: Promise<boolean> | null;
  /** The push that is waiting for its turn. It sends everything that is queued by then. */
  nextPush: Promise<boolean> | null;
  /**
   * Mutex for pulls and pushes: nothing is sent during a pull, whose response would then be older than the local data.
   */
  readonly takeTurn: TaskChain;
}

let currentRun: SyncRun | null = null;

/** Thrown to stop a step after its run has ended. Not a failure, so don't log it. */
export class RunEndedError extends Error {}

export function startRun(userId: string, sendsOnlyDeletions = false): SyncRun {
  currentRun = {
    userId,
    sendsOnlyDeletions,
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

/** Returns null while sync is off. */
export function getCurrentRun(): SyncRun | null {
  return currentRun?.sendsOnlyDeletions ? null : currentRun;
}

export function isCurrent(run: SyncRun): boolean {
  const { cloudSyncEnabled } = useAppSettingsStore.getState();
  return run === currentRun && cloudSyncEnabled !== run.sendsOnlyDeletions && signedInUserId() === run.userId;
}

/** Resolves to the result of `work`. Rejects with a `RunEndedError` if the run has ended in the meantime. */
export async function during<Result>(run: SyncRun, work: Promise<Result>): Promise<Result> {
  const result = await work;
  if (!isCurrent(run)) throw new RunEndedError();
  return result;
}

/**
 * Returns the data of a response from the cloud. Rejects with `failure` as the message and the cloud's error as the
 * cause.
 */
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
