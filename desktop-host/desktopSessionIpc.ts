import { fieldsOf } from '../src/foundation/jsonObject';
import type { DesktopSessionSnapshot } from './bridges/payloads';
import type { HostChannels } from './hostChannels';
import type { MainWindowLeaseGuard } from './mainWindowLease';
import type { ChannelCall } from './platform/platform';
import type { HostWindows } from './windows/hostWindows';

const MAX_ENTRIES = 500;

/**
 * The main window says here who is signed in and which models there are, for the popups once they exist. Already now
 * its word that nobody is signed in ends every grant at once, before the app has restarted.
 */
export function registerDesktopSessionIpc(host: {
  channels: Pick<HostChannels, 'answerChecked'>;
  windows: Pick<HostWindows, 'get'>;
  mainLease: MainWindowLeaseGuard;
}): void {
  const { channels, windows, mainLease } = host;

  function assertMainWindow({ page }: ChannelCall): number {
    if (page !== windows.get('main')?.page) {
      throw new Error('Only the main Quorvanel window may update Desktop session state');
    }
    return page.id;
  }

  channels.answerChecked('desktop-session:update', assertMainWindow, (pageId, snapshot) => {
    if (!isDesktopSessionSnapshot(snapshot)) throw new Error('Invalid Desktop auxiliary session snapshot');
    if (snapshot.authenticated) mainLease.assertAuthorized(pageId);
    else mainLease.revoke();
    return { success: true };
  });
}

export function isDesktopSessionSnapshot(value: unknown): value is DesktopSessionSnapshot {
  const { authenticated, catalog, pinnedModelIds, availableApiModelIds, currentModelId } = fieldsOf(value);
  // Of a signed-out snapshot nothing else is ever read.
  if (authenticated === false) return true;
  return (
    authenticated === true &&
    isShortText(currentModelId, 256) &&
    [catalog, pinnedModelIds, availableApiModelIds].every(
      (list) => Array.isArray(list) && list.length <= MAX_ENTRIES,
    ) &&
    (catalog as unknown[]).every(isModelEntry)
  );
}

function isModelEntry(value: unknown): boolean {
  const { id, displayName, provider } = fieldsOf(value);
  return isShortText(id, 256) && isShortText(displayName, 256) && isShortText(provider, 128);
}

function isShortText(value: unknown, maxLength: number): boolean {
  return typeof value === 'string' && value.length <= maxLength;
}
