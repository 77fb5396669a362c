import { randomBytes } from 'node:crypto';
import { type BusClient, dictionary, type TypedValue } from './busClient';

export const PORTAL = 'org.freedesktop.portal.Desktop';
export const PORTAL_PATH = '/org/freedesktop/portal/desktop';

/**
 * Asks the user for something through the desktop's portal. Resolves to null if the user cancelled. Rejects if there is
 * no portal, if it can't do this, or if there is no response within `limitMs`.
 */
export async function askPortal(
  bus: BusClient,
  method: string,
  signature: string,
  args: unknown[],
  options: Record<string, TypedValue>,
  limitMs?: number,
): Promise<Record<string, unknown> | null> {
  const token = `quorvanel${randomBytes(8).toString('hex')}`;
  let answer!: (body: unknown[]) => void;
  let fail!: (error: Error) => void;
  const answered = new Promise<unknown[]>((resolve, reject) => {
    answer = resolve;
    fail = reject;
  });
  answered.catch(() => {}); // the call may have failed already

  // Subscribes before the call, because the response may come immediately.
  const stops = await Promise.all([
    bus.listen('org.freedesktop.portal.Request.Response', ({ path, body = [] }) => {
      if (path?.endsWith(`/${token}`)) answer(body);
    }),
    bus.listenForOwner(PORTAL, (isRunning) => {
      if (!isRunning) fail(new Error("The desktop's portal has ended"));
    }),
  ]);
  const timer = limitMs && setTimeout(() => fail(new Error("The desktop's portal does not answer")), limitMs).unref();
  try {
    await bus.call(PORTAL, PORTAL_PATH, `org.freedesktop.portal.${method}`, `${signature}a{sv}`, [
      ...args,
      dictionary({ ...options, handle_token: ['s', token] }),
    ]);
    const [outcome, results] = await answered;
    return outcome === 0 ? (results as Record<string, unknown>) : null;
  } finally {
    clearTimeout(timer);
    for (const stop of stops) stop();
  }
}
