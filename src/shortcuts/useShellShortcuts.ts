import { useEffect, useEffectEvent } from 'react';
import { isModalOpen } from '../kit/dialogs/useModalFocus';
import { getShortcutKeys } from './customShortcuts';
import { matchesShortcut, type ShortcutKeys } from './shortcutKeys';
import type { ShortcutId } from './shortcutRegistry';

/**
 * What each shortcut does, in the order in which a press looks for its match; null where it does nothing now. Keys that
 * the user can't change stand for themselves.
 */
type ShortcutActions = readonly (readonly [shortcut: ShortcutId | ShortcutKeys, action: (() => void) | null])[];

/** Under a modal layer only that layer's own keys count. */
export function useShellShortcuts(actions: ShortcutActions): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.isComposing) return; // The keys belong to the input method.
    const match = actions.find(([it]) => isPressed(event, typeof it === 'string' ? getShortcutKeys(it) : it));
    if (!match?.[1]) return;
    // Also where nothing happens: the browser would open a window or load the page anew.
    event.preventDefault();
    if (!isModalOpen() && !isInModal(event.target)) match[1]();
  });

  useEffect(() => {
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}

/** A press that closes the layer it was for is no press on the page. */
function isInModal(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[aria-modal="true"]') !== null;
}

/** In a text field a key without Control, Command or Alt is text, except for Escape where the field has no use for it. */
function isPressed(event: KeyboardEvent, keys: ShortcutKeys): boolean {
  if (!matchesShortcut(event, keys)) return false;
  const isText = event.key === 'Escape' ? event.defaultPrevented : isTextField(event.target);
  return Boolean(keys.mod || keys.alt) || !isText;
}

export function isTextField(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.matches('textarea, input:not([type="radio"], [type="checkbox"])');
}
