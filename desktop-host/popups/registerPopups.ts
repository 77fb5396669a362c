import { registerDesktopSessionIpc } from '../desktopSessionIpc';
import type { HostChannels } from '../hostChannels';
import type { MainWindowLeaseGuard } from '../mainWindowLease';
import type { Platform } from '../platform/platform';
import type { HostWindows } from '../windows/hostWindows';
import { registerModelPicker } from './modelPicker';
import { registerModelTooltip } from './modelTooltip';
import { registerQuickAsk } from './quickAsk';

/** Quick Ask, its model picker and the tooltip of that. Answers how to show and hide Quick Ask. */
export function registerPopups(host: {
  channels: HostChannels;
  platform: Pick<Platform, 'screen'>;
  windows: HostWindows;
  mainLease: MainWindowLeaseGuard;
}): { toggleQuickAsk(): void } {
  const session = registerDesktopSessionIpc(host);
  const hideModelTooltip = registerModelTooltip(host);
  const hideModelPicker = registerModelPicker({ ...host, hideModelTooltip });
  return { toggleQuickAsk: registerQuickAsk({ ...host, session, hideModelPicker }) };
}
