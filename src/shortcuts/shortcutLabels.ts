/*
 * Builds the text that shows a shortcut's keys, with symbols on a Mac and mostly words elsewhere.
 * `formatShortcutById` looks up the current keys, and `formatShortcut` joins the parts from
 * `shortcutKeyParts`, modifiers first.
 */
import { detectPlatform } from '../foundation/device/runtime';
import { getShortcutKeys } from './customShortcuts';
import type { ShortcutKeys } from './shortcutKeys';
import { findShortcutById } from './shortcutRegistry';

/**
 * The names are in lower case because the lookup lowers the key first: "Escape" finds `escape`.
 */
const KEY_LABELS: Record<string, string> = {
  escape: 'Esc',
  ' ': 'Space',
  enter: 'Enter',
  backspace: 'Backspace',
  delete: 'Del',
  tab: 'Tab',
  arrowup: '↑',
  arrowdown: '↓',
  arrowleft: '←',
  arrowright: '→',
};

const MAC_KEY_LABELS: Record<string, string> = { ...KEY_LABELS, enter: '↵', backspace: '⌫', delete: '⌦', tab: '⇥' };

export function formatShortcutKey(key: string, isMac: boolean): string {
  return (isMac ? MAC_KEY_LABELS : KEY_LABELS)[key.toLowerCase()] ?? key.toUpperCase();
}

/** Returns one label for each key. */
export function shortcutKeyParts({ key, mod, shift, alt }: ShortcutKeys, isMac: boolean): string[] {
  return [
    ...(mod ? [isMac ? '⌘' : 'Ctrl'] : []),
    ...(shift ? [isMac ? '⇧' : 'Shift'] : []),
    ...(alt ? [isMac ? '⌥' : 'Alt'] : []),
    formatShortcutKey(key, isMac),
  ];
}

export function formatShortcut(keys: ShortcutKeys, isMac: boolean, separator = '+'): string {
  return shortcutKeyParts(keys, isMac).join(separator);
}

export function formatShortcutById(id: string, isMac: boolean, separator?: string): string {
  // Without this check, keys stored for an id that the registry doesn't list would still get a
  // label.
  return findShortcutById(id) ? formatShortcut(getShortcutKeys(id), isMac, separator) : '';
}

export function isMacPlatform(): boolean {
  const { platform } = document.documentElement.dataset;
  // The root element's `data-platform` wins if it is set. Detection is the fallback, and counts
  // iOS as a Mac.
  return platform ? platform === 'darwin' : ['mac', 'ios'].includes(detectPlatform());
}
