import { uptime } from 'node:os';
import { APP_VERSION } from '../common/buildSettings';
import type { HostChannels } from './hostChannels';
import type { PlatformApp } from './platform/platform';
import { isHttpUrl } from './trustedEntry';
import type { HostWindows } from './windows/hostWindows';

/**
 * Adds the main window's channels for the app itself, such as its version and quitting. Login items and movable window
 * buttons aren't supported on Linux.
 */
export function registerAppIpc(host: {
  channels: HostChannels;
  app: Pick<PlatformApp, 'quit'>;
  windows: Pick<HostWindows, 'get'>;
}): void {
  const { channels, app, windows } = host;
  const access = (label: string) => ({ from: ['main'], label }) as const;

  channels.answer('app:get-version', access('App version'), () => APP_VERSION);
  // Only the uptime includes sleep.
  channels.answer('app:get-sleep-time', access('Sleep time'), () => uptime() * 1000 - performance.now());
  channels.answer('app:set-login-item', access('Launch at login'), () => ({ supported: false }));
  channels.answer('app:get-login-item', access('Launch at login'), () => ({ supported: false, openAtLogin: false }));
  channels.answer('app:open-providers', access('Model providers'), async (baseUrls) => {
    await windows.get('main')?.page.openServers(baseUrls.filter(isHttpUrl));
  });
  channels.answer('window:set-traffic-light-position', access('Window buttons'), () => {});
  channels.receive('app:quit', access('Quitting'), () => app.quit());
  channels.receive('window:minimize', access('Minimizing'), () => windows.get('main')?.minimize());
}
