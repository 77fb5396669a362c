import { latinKey } from './latinKey';

/** The keys that edit text together with Ctrl, and with Ctrl and Shift. */
const EDITING_KEYS = /^([acvxyz]|Arrow.+|Backspace|Delete|End|Enter|Home|Insert)$/i;
const EDITING_KEYS_WITH_SHIFT = /^([vz]|Arrow.+|Backspace|End|Home)$/i;

/**
 * Returns whether the browser itself may use a key, for example to find text, to reload the page or to print it. What
 * this opens doesn't fit into a small window, and can't be closed behind a window that covers the screen.
 */
export function isBrowserKey(event: KeyboardEvent, isInText: boolean): boolean {
  const { key, ctrlKey, shiftKey, isComposing } = event;
  if (isComposing) return false; // the input method gets the key
  if (!ctrlKey) return /^F\d/.test(key) || (key === 'Escape' && shiftKey);
  return !isInText || !(shiftKey ? EDITING_KEYS_WITH_SHIFT : EDITING_KEYS).test(latinKey(event));
}
