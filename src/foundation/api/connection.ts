import { apiClient } from './apiClient';

const LOOPBACK_HOST = /^(localhost|127(\.\d+){3}|\[::1\])$/;

/**
 * False only when the system says that there is no network, which doesn't matter to a cloud on this machine. True doesn't
 * promise that the cloud can be reached.
 */
export function isOnline(): boolean {
  return isCloudOnThisMachine() || globalThis.navigator?.onLine !== false;
}

/** Tells when `isOnline` changes, until the signal ends it. */
export function watchConnection(onChange: (isOnline: boolean) => void, signal: AbortSignal): void {
  const report = ({ type }: Event) => {
    if (!isCloudOnThisMachine()) onChange(type === 'online');
  };
  window.addEventListener('online', report, { signal });
  window.addEventListener('offline', report, { signal });
}

function isCloudOnThisMachine(): boolean {
  const { hostname } = new URL(apiClient.getBaseUrl(), globalThis.location?.href);
  return LOOPBACK_HOST.test(hostname);
}
