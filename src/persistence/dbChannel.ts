import type { DataCalls, IpcResult, ProfileBootstrapStatus } from '../../common/bridge/bridgeTypes';

/**
 * Thrown if the host can't carry out a request. Code that reads data from elsewhere can tell these errors from errors
 * in the data.
 */
export class DatabaseError extends Error {
  constructor(
    message: string,
    /** Set if the error affects the whole profile, such as "profile-damaged". */
    readonly code?: string,
  ) {
    super(message);
  }
}

/** Dispatched on the window if its open profile turns out to be damaged. `detail` has the kind of damage. */
export const PROFILE_DAMAGED_EVENT = 'quorvanel:profile-damaged';

type Damage = Extract<ProfileBootstrapStatus, 'profile-damaged' | 'legacy-profile-unreadable'>;

declare global {
  interface WindowEventMap {
    [PROFILE_DAMAGED_EVENT]: CustomEvent<Damage>;
  }
}

/** Sends one request to the host's database. Rejects with the host's message. */
export async function invokeDbChannel<Channel extends keyof DataCalls>(
  channel: Channel,
  ...args: Parameters<DataCalls[Channel]>
): Promise<ReturnType<DataCalls[Channel]>> {
  const bridge = globalThis.window?.desktopBridge;
  if (!bridge) throw new DatabaseError(`[database.service] The desktop bridge is not available (channel: ${channel})`);
  const invoke = bridge.invoke as (channel: string, ...args: unknown[]) => Promise<IpcResult<unknown> | undefined>;
  const reply = await invoke(channel, ...args);
  if (reply?.success === false && isDamage(reply.errorCode)) {
    window.dispatchEvent(new CustomEvent(PROFILE_DAMAGED_EVENT, { detail: reply.errorCode }));
  }
  if (!reply?.success) {
    throw new DatabaseError(reply?.error || `Database operation failed: ${channel}`, reply?.errorCode);
  }
  return reply.data as ReturnType<DataCalls[Channel]>;
}

/** For reads whose callers treat a failure like a missing value. */
export async function invokeDbChannelOrNull<Channel extends keyof DataCalls>(
  channel: Channel,
  ...args: Parameters<DataCalls[Channel]>
): Promise<ReturnType<DataCalls[Channel]> | null> {
  try {
    return (await invokeDbChannel(channel, ...args)) ?? null;
  } catch {
    return null;
  }
}

function isDamage(errorCode: string | undefined): errorCode is Damage {
  return errorCode === 'profile-damaged' || errorCode === 'legacy-profile-unreadable';
}
