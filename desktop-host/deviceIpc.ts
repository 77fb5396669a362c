/*
 * Answers the main window's requests for the name and identity of this installation, which an
 * `InstallationIdentityStore` keeps. Both channels answer a failure with `success: false` instead
 * of throwing, and the log gets only the name of the error.
 */
import type { DeviceInfo, IpcResult } from '../common/bridge/bridgeTypes';
import type { AnswerMainWindow } from './hostChannels';
import { type InstallationIdentity, InstallationIdentityStore, InvalidDeviceNameError } from './installationIdentity';

/** Creates this installation's identity on the first start, and lets the main window read and rename it. */
export function ensureInstallationIdentity(answerMainWindow: AnswerMainWindow, userDataPath: string): void {
  const store = new InstallationIdentityStore(userDataPath);

  answerMainWindow('device:get-info', () => {
    try {
      return { success: true, data: toDeviceInfo(store.getIdentity()) } satisfies IpcResult<DeviceInfo>;
    } catch (error) {
      console.error('[device] Failed to get installation identity:', errorName(error));
      return { success: false, error: 'Unable to read installation identity.' };
    }
  });

  answerMainWindow('device:set-name', (_lease, name) => {
    try {
      return { success: true, data: toDeviceInfo(store.setName(name)) } satisfies IpcResult<DeviceInfo>;
    } catch (error) {
      // Only this error's own message reaches the page. Others get a fixed text, since their
      // messages may contain a path.
      if (error instanceof InvalidDeviceNameError) return { success: false, error: error.message };
      console.error('[device] Failed to set installation name:', errorName(error));
      return { success: false, error: 'Unable to update device name.' };
    }
  });

  // A failure here is only logged, so the start goes on. The channels are already registered, and
  // each request asks the store again.
  try {
    store.getIdentity();
  } catch (error) {
    console.error('[device] Installation identity initialization failed:', errorName(error));
  }
}

/**
 * Copies the fields one by one, so a field added to the stored identity doesn't reach the page by
 * itself. The platform comes from the running process.
 */
function toDeviceInfo({ id, name, createdAt }: InstallationIdentity): DeviceInfo {
  return { id, name, platform: process.platform, createdAt };
}

/** Logged instead of the message, which may contain a path with the user's name. */
function errorName(error: unknown): string {
  return error instanceof Error ? error.name : 'UnknownError';
}
