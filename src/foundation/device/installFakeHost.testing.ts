/*
 * Puts a fake desktop bridge on `window`, so that code which talks to the host can run in tests.
 * Calls from the page go through a recording `invoke`, which answers from the given table; events
 * go the other way, from `send` to the registered listener. A `window` object must already exist.
 */
import { vi } from 'vitest';
import type {
  Answers,
  Carrying,
  DesktopBridge,
  MainWindowCalls,
  MainWindowEvents,
  UpdateState,
} from '../../../common/bridge/bridgeTypes';

/** Installs a fake host. Channels without an entry in `answers` succeed without data. */
export function installFakeHost(answers: Answers = {}) {
  // Holds one listener per event: registering a second one replaces the first.
  const listeners = new Map<keyof MainWindowEvents, (payload: unknown) => void>();
  const on = (event: keyof MainWindowEvents, listener: (payload: never) => void) => {
    listeners.set(event, listener as (payload: unknown) => void);
    return () => listeners.delete(event);
  };
  // Being async, it turns an answer that throws into a rejected promise, as a failing host call
  // would be.
  const invoke = vi.fn(async (channel: keyof MainWindowCalls, ...args: unknown[]) => {
    const answer = answers[channel] as ((...args: unknown[]) => unknown) | undefined;
    return answer?.(...args) ?? { success: true };
  });
  const desktopUpdate = {
    getState: vi.fn(async () => ({ supported: false, phase: 'unsupported', currentVersion: '1.0.0' }) as UpdateState),
    check: vi.fn(async () => ({ success: true }) as const),
    download: vi.fn(async () => ({ success: true }) as const),
    restart: vi.fn(async () => ({ success: true }) as const),
    // Shares the listener map with `on`, so `send` reaches the updater's subscribers as well.
    onStateChanged: (listener: (state: UpdateState) => void) => on('desktop-update:state-changed', listener),
    onOpen: (listener: () => void) => on('desktop-update:open', listener),
  };
  window.desktopBridge = {
    getPlatform: () => 'linux',
    invoke: invoke as unknown as DesktopBridge['invoke'],
    on,
    desktopUpdate,
  } as Partial<DesktopBridge> as DesktopBridge;
  return {
    invoke,
    desktopUpdate,
    /** Sends an event from the host to the page. */
    send: <Event extends keyof MainWindowEvents>(event: Event, ...payload: Carrying<MainWindowEvents[Event]>) =>
      listeners.get(event)?.(payload[0]),
    // Lists the first argument of each call on a channel, in call order; a call without arguments
    // gives undefined.
    sent: (channel: keyof MainWindowCalls) =>
      invoke.mock.calls.filter(([name]) => name === channel).map(([, payload]) => payload),
  };
}
