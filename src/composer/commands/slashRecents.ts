import { readDeviceStorage, writeDeviceStorage } from '../../foundation/device/deviceStorage';

/** Shared by all accounts on the device. */
const STORAGE_KEY = 'quorvanel:slash-recents';
const MAX_STORED = 8;

/** Returns the names of the last commands, the latest first. */
export function readSlashRecents(): string[] {
  try {
    const stored: unknown = JSON.parse(readDeviceStorage(STORAGE_KEY) ?? '[]');
    return Array.isArray(stored) ? [...new Set(stored.filter((name) => typeof name === 'string'))] : [];
  } catch {
    // Invalid data counts as no recent commands.
    return [];
  }
}

export function recordSlashRecent(name: string): void {
  const names = [name, ...readSlashRecents().filter((other) => other !== name)].slice(0, MAX_STORED);
  writeDeviceStorage(STORAGE_KEY, JSON.stringify(names));
}
