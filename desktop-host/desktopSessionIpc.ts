import { fieldsOf } from '../src/foundation/jsonObject';
import type { DesktopSessionSnapshot } from './bridges/bridgeTypes';
import type { MainWindowLeaseGuard } from './mainWindowLease';
import type { AppWindow, Ipc } from './platform/platform';
import { isPageOf } from './senderChecks';

const MAX_ENTRIES = 500;

/**
 * The main window says here who is signed in and which models there are, for the popups once they exist. Already now
 * its word that nobody is signed in ends every grant at once, before the app has restarted.
 */
export function registerDesktopSessionIpc(host: {
  ipc: Pick<Ipc, 'handle'>;
  mainLease: MainWindowLeaseGuard;
  getMainWindow(): AppWindow | undefined;
}): void {
  host.ipc.handle('desktop-session:update', (call, snapshot) => {
    if (!isPageOf(call, host.getMainWindow())) {
      throw new Error('Only the main Quorvanel window may update Desktop session state');
    }
    if (!isDesktopSessionSnapshot(snapshot)) throw new Error('Invalid Desktop auxiliary session snapshot');
    if (snapshot.authenticated) host.mainLease.assertAuthorized(call.page.id);
    else host.mainLease.revoke();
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
