import { getBrowserStorage, removeStorageKey } from '../foundation/account/accountStorage';
import { readDeviceStorage, writeDeviceStorage } from '../foundation/device/deviceStorage';
import { type ShortcutKeys, sameShortcutKeys } from './shortcutKeys';
import { findShortcutById, SHORTCUTS } from './shortcutRegistry';

/** Contains the keys that the user has chosen on this device, by shortcut id. */
export const CUSTOM_SHORTCUTS_STORAGE_KEY = 'quorvanel:custom-shortcuts';

type CustomShortcuts = Record<string, ShortcutKeys>;

/** Returns the current keys of a shortcut. An unknown id has an empty key, which no key press matches. */
export function getShortcutKeys(id: string): ShortcutKeys {
  return readCustomShortcuts()[id] ?? findShortcutById(id)?.keys ?? { key: '' };
}

export function readCustomShortcuts(): CustomShortcuts {
  try {
    const stored: unknown = JSON.parse(readDeviceStorage(CUSTOM_SHORTCUTS_STORAGE_KEY) ?? '{}');
    if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {};
    return Object.fromEntries(Object.entries(stored).filter(([, keys]) => typeof keys?.key === 'string'));
  } catch {
    // Uses the default keys if the stored value can't be read.
    return {};
  }
}

export function isShortcutCustomized(id: string): boolean {
  return id in readCustomShortcuts();
}

export function saveCustomShortcut(id: string, keys: ShortcutKeys): void {
  const { [id]: _replaced, ...others } = readCustomShortcuts();
  const defaults = findShortcutById(id)?.keys;
  writeCustomShortcuts(defaults && sameShortcutKeys(keys, defaults) ? others : { ...others, [id]: keys });
}

export function resetCustomShortcut(id: string): void {
  const { [id]: _removed, ...others } = readCustomShortcuts();
  writeCustomShortcuts(others);
}

export function resetAllCustomShortcuts(): void {
  writeCustomShortcuts({});
}

/** Returns the other shortcuts that have the same keys. */
export function findShortcutConflicts(keys: ShortcutKeys, changedId: string): string[] {
  return SHORTCUTS.filter(({ id }) => id !== changedId && sameShortcutKeys(getShortcutKeys(id), keys)).map(
    ({ id }) => id,
  );
}

function writeCustomShortcuts(shortcuts: CustomShortcuts): void {
  if (Object.keys(shortcuts).length === 0) removeStorageKey(getBrowserStorage(), CUSTOM_SHORTCUTS_STORAGE_KEY);
  else writeDeviceStorage(CUSTOM_SHORTCUTS_STORAGE_KEY, JSON.stringify(shortcuts));
}
