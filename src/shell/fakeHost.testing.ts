/*
 * Puts a fake desktop bridge on `window` and returns the means to drive it. Code under test
 * registers listeners and invokes channels as usual; the test plays the host through `send` and
 * reads the recorded calls through `sent`.
 */
import { vi } from 'vitest';
import type { DesktopBridge, UpdateState } from '../../desktop-host/bridges/bridgeTypes';

type Answers = Record<string, (...args: never[]) => unknown>;

/** Stands in for the host. A channel without an answer of its own succeeds with nothing. */
export function installFakeHost(answers: Answers = {}) {
  // One listener per channel: a second registration replaces the first.
  const listeners = new Map<string, (payload: unknown) => void>();
  const on = (channel: string, listener: (payload: never) => void) => {
    listeners.set(channel, listener as (payload: unknown) => void);
    return () => listeners.delete(channel);
  };
  // An answer of null or undefined also becomes `{ success: true }`. An answer that returns a
  // promise is passed on, even if it resolves to null.
  const invoke = vi.fn(async (channel: string, ...args: never[]) => answers[channel]?.(...args) ?? { success: true });
  const desktopUpdate = {
    getState: vi.fn(async () => ({ supported: false, phase: 'unsupported', currentVersion: '1.0.0' }) as UpdateState),
    check: vi.fn(async () => ({ success: true }) as const),
    download: vi.fn(async () => ({ success: true }) as const),
    restart: vi.fn(async () => ({ success: true }) as const),
    onStateChanged: (listener: (state: UpdateState) => void) => on('update-state', listener),
    onOpen: (listener: () => void) => on('update-open', listener),
  };
  window.desktopBridge = {
    getPlatform: () => 'linux',
    invoke,
    on,
    desktopUpdate,
  } as Partial<DesktopBridge> as DesktopBridge;
  return {
    invoke,
    desktopUpdate,
    /** Sends what the host would send to the page. */
    send: (channel: string, payload?: unknown) => listeners.get(channel)?.(payload),
    // Gives only the first payload of each call, in the order of the calls.
    sent: (channel: string) =>
      invoke.mock.calls.filter(([name]) => name === channel).map(([, payload]) => payload as unknown),
  };
}
