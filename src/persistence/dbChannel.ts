import type { DatabaseCall, DataCalls, IpcResult, ProfileBootstrapStatus } from '../../common/bridge/bridgeTypes';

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
  const reply = await (collectedCalls ? collectCall(collectedCalls, channel, args) : sendCall(channel, args));
  if (reply?.success === false && isDamage(reply.errorCode)) {
    window.dispatchEvent(new CustomEvent(PROFILE_DAMAGED_EVENT, { detail: reply.errorCode }));
  }
  if (!reply?.success) {
    throw new DatabaseError(reply?.error || `Database operation failed: ${channel}`, reply?.errorCode);
  }
  return reply.data as ReturnType<DataCalls[Channel]>;
}

type Reply = IpcResult<unknown> | undefined;

async function sendCall(channel: string, args: readonly unknown[]): Promise<Reply> {
  const bridge = globalThis.window?.desktopBridge;
  if (!bridge) throw new DatabaseError(`[database.service] The desktop bridge is not available (channel: ${channel})`);
  const invoke = bridge.invoke as (channel: string, ...args: unknown[]) => Promise<Reply>;
  return invoke(channel, ...args);
}

interface CollectedCall {
  call: DatabaseCall;
  settle(reply: Reply | Promise<Reply>): void;
}

/** The calls that `callTogether` is collecting, or null if it isn't running. */
let collectedCalls: CollectedCall[] | null = null;

/** More calls in one request would keep the host busy for too long. */
const MAX_CALLS = 100;

/**
 * Batching: the database calls that `work` makes before it first waits become one transaction. If the app is killed, a
 * new conversation isn't left without its question.
 */
export function callTogether<Result>(work: () => Result): Result {
  const calls: CollectedCall[] = [];
  collectedCalls = calls;
  try {
    return work();
  } finally {
    collectedCalls = null;
    while (calls.length > 0) sendTogether(calls.splice(0, MAX_CALLS));
  }
}

function collectCall(calls: CollectedCall[], channel: keyof DataCalls, args: unknown[]): Promise<Reply> {
  return new Promise((settle) => calls.push({ call: { channel: channel as DatabaseCall['channel'], args }, settle }));
}

function sendTogether(calls: readonly CollectedCall[]): void {
  const [first] = calls;
  if (first && calls.length === 1) {
    first.settle(sendCall(first.call.channel, first.call.args));
    return;
  }
  const reply = sendCall('db:call-together', [calls.map(({ call }) => call)]);
  calls.forEach(({ settle }, index) => {
    settle(reply.then((all) => (all?.success ? (all.data as Reply[])[index] : all)));
  });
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
