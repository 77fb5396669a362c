import type { DeviceInfo } from '../../../common/bridge/bridgeTypes';

const DEVICE_INFO_FALLBACK: DeviceInfo = {
  id: '00000000-0000-0000-0000-000000000000',
  name: 'Web Browser',
  platform: 'darwin',
  createdAt: new Date().toISOString(),
};

let cachedInfo: DeviceInfo | null = null;
let readInFlight: Promise<DeviceInfo> | null = null;

/**
 * Memoized: returns the installation's identity, which is read from the host once. If that fails, returns the record of
 * the web build.
 */
export async function getDeviceInfo(): Promise<DeviceInfo> {
  if (cachedInfo) return cachedInfo;
  readInFlight ??= readDeviceInfo();
  cachedInfo = await readInFlight;
  readInFlight = null;
  return cachedInfo;
}

/** Returns null until the first `getDeviceInfo` has resolved. */
export function getCachedDeviceId(): string | null {
  return cachedInfo?.id ?? null;
}

async function readDeviceInfo(): Promise<DeviceInfo> {
  if (typeof window === 'undefined' || !window.desktopBridge) return DEVICE_INFO_FALLBACK;
  try {
    const answer = await window.desktopBridge.invoke('device:get-info');
    if (answer.success && answer.data) return answer.data;
    console.warn('[device.service] Failed to get device info:', answer.success ? undefined : answer.error);
  } catch (error) {
    console.error('[device.service] IPC error fetching device info:', error);
  }
  return DEVICE_INFO_FALLBACK;
}
