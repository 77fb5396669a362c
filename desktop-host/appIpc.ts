import { APP_VERSION } from '../src/foundation/buildSettings';
import type { HostChannels } from './hostChannels';

/** What the settings and the layout of the main window ask of the system. Only other systems than Linux have more. */
export function registerAppIpc({ answer }: Pick<HostChannels, 'answer'>): void {
  answer('app:get-version', { from: ['main'], label: 'App version' }, () => APP_VERSION);
  answer('app:set-login-item', { from: ['main'], label: 'Launch at login' }, () => ({ supported: false }));
  answer('app:get-login-item', { from: ['main'], label: 'Launch at login' }, () => ({
    supported: false,
    openAtLogin: false,
  }));
  answer('window:set-traffic-light-position', { from: ['main'], label: 'Window buttons' }, () => {});
}
