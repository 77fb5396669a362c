import type { DesktopPlatform, Unsubscribe } from './bridgeTypes';

/** What the window platform hands to a bridge script: every channel, unfiltered. The bridges offer a part of it. */
export interface HostChannels {
  platform: DesktopPlatform;
  invoke<Answer>(channel: string, ...args: unknown[]): Promise<Answer>;
  send(channel: string, ...args: unknown[]): void;
  // biome-ignore lint/suspicious/noExplicitAny: each channel has arguments of its own, which the listener names.
  on(channel: string, listener: (...args: any[]) => void): Unsubscribe;
}

/**
 * An allow-list of channels. The bridge shares its world with the page's scripts, so the test uses nothing that they
 * could have replaced, and takes only real text: an object could name another channel each time it is read.
 */
export function createAllowList(channels: string[]): (channel: unknown) => boolean {
  const allowed: Record<string, true> = Object.create(null);
  for (const channel of channels) allowed[channel] = true;
  return (channel) => typeof channel === 'string' && allowed[channel] === true;
}
