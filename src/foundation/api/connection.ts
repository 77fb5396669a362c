import { apiClient } from './apiClient';
import { isOnThisMachine } from './isOnThisMachine';

/**
 * Returns false only if the system reports that there is no network, and the cloud isn't on this machine. True doesn't
 * mean that the cloud can be reached.
 */
export function isOnline(): boolean {
  return isCloudOnThisMachine() || globalThis.navigator?.onLine !== false;
}

/** Calls `onChange` whenever `isOnline` changes, until the signal aborts. */
export function watchConnection(onChange: (isOnline: boolean) => void, signal: AbortSignal): void {
  const report = ({ type }: Event) => {
    if (!isCloudOnThisMachine()) onChange(type === 'online');
  };
  window.addEventListener('online', report, { signal });
  window.addEventListener('offline', report, { signal });
}

function isCloudOnThisMachine(): boolean {
  return isOnThisMachine(apiClient.getBaseUrl());
}
