import { APP_VERSION } from '../../common/buildSettings';
import { detectPlatform, type Platform } from '../foundation/device/runtime';

interface ImDeviceInfo {
  platform: 'desktop' | 'web';
  /** Empty if unknown. */
  deviceName: string;
  appVersion: string;
}

const SYSTEM_NAMES: Record<Platform, string> = {
  mac: 'macOS',
  windows: 'Windows',
  linux: 'Linux',
  ios: 'iOS',
  android: 'Android',
  unknown: '',
};

// Keep this order: nearly every browser also claims to be the ones after it.
const BROWSERS: readonly [mark: RegExp, name: string][] = [
  [/Edg\//, 'Edge'],
  [/OPR\/|Opera/, 'Opera'],
  [/Firefox\//, 'Firefox'],
  [/Chrome\//, 'Chrome'],
  [/Safari\//, 'Safari'],
];

/** Returns how this installation is shown on the account's other devices. */
export async function getImDeviceInfo(): Promise<ImDeviceInfo> {
  const isDesktop = window.desktopBridge !== undefined;
  return {
    platform: isDesktop ? 'desktop' : 'web',
    deviceName: isDesktop ? await desktopDeviceName() : browserDeviceName(),
    appVersion: APP_VERSION,
  };
}

async function desktopDeviceName(): Promise<string> {
  try {
    const answer = await window.desktopBridge?.invoke('device:get-info');
    return (answer?.success && answer.data?.name.trim()) || '';
  } catch {
    return '';
  }
}

function browserDeviceName(): string {
  const browser = BROWSERS.find(([mark]) => mark.test(navigator.userAgent))?.[1];
  return [browser, SYSTEM_NAMES[detectPlatform()]].filter(Boolean).join(' on ');
}
