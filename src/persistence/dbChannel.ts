import type { IpcResult } from '../../desktop-host/bridges/bridgeTypes';

/** One request to the host's database. Fails with the host's message. */
export async function invokeDbChannel<Data = void>(channel: string, ...payload: [unknown?]): Promise<Data> {
  const bridge = globalThis.window?.desktopBridge;
  if (!bridge) throw new Error(`[database.service] The desktop bridge is not available (channel: ${channel})`);
  const reply = await bridge.invoke<IpcResult<Data> | undefined>(channel, ...payload);
  if (!reply?.success) throw new Error(reply?.error || `Database operation failed: ${channel}`);
  return reply.data as Data;
}

/** For reads whose callers treat a failure like an absent value. */
export async function invokeDbChannelOrNull<Data>(channel: string, ...payload: [unknown?]): Promise<Data | null> {
  try {
    return (await invokeDbChannel<Data>(channel, ...payload)) ?? null;
  } catch {
    return null;
  }
}
