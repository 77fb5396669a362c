/**
 * Resolves to how long the machine has slept, in milliseconds from an arbitrary start. Pages can't measure this: their
 * clocks either stop during sleep, or also change when the user sets the time. Null without a host.
 */
export async function readSleepTime(): Promise<number | null> {
  const sleepMs = await globalThis.window?.desktopBridge?.invoke('app:get-sleep-time').catch(() => null);
  return typeof sleepMs === 'number' ? sleepMs : null;
}
