import { latinKey } from '../../common/latinKey';

export interface ShortcutKeys {
  /** The `key` of a keyboard event: "k", ",", "Escape", " ". */
  key: string;
  /** Command on macOS, Control elsewhere. Both keys are accepted on every system. */
  mod?: boolean;
  shift?: boolean;
  alt?: boolean;
}

type PressedKeys = Pick<
  KeyboardEvent,
  'key' | 'code' | 'metaKey' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'getModifierState'
>;

/** Returns the same text for two combinations exactly if the same key press triggers both. */
export function shortcutSignature({ key, mod, shift, alt }: ShortcutKeys): string {
  return `alt:${alt ? 1 : 0}|mod:${mod ? 1 : 0}|shift:${shift ? 1 : 0}|${key.toLowerCase()}`;
}

export function sameShortcutKeys(a: ShortcutKeys, b: ShortcutKeys): boolean {
  return shortcutSignature(a) === shortcutSignature(b);
}

/** Exact match: an additional modifier makes it another shortcut. */
export function matchesShortcut(event: PressedKeys, keys: ShortcutKeys): boolean {
  return sameShortcutKeys(pressedKeys(event), keys);
}

export function pressedKeys(event: PressedKeys): ShortcutKeys {
  const mod = event.metaKey || event.ctrlKey;
  return { key: mod ? latinKey(event) : event.key, mod, shift: event.shiftKey, alt: event.altKey };
}
