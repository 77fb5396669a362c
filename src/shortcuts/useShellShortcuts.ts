import { useEffect, useEffectEvent } from 'react';
import { FRAME_KEYDOWN } from '../../common/frameKeydown';
import { isModalOpen } from '../kit/dialogs/useModalFocus';
import { isTextField } from '../kit/isTextField';
import { closeMenus } from '../kit/menus/useFloatingMenu';
import { getShortcutKeys } from './customShortcuts';
import { matchesShortcut, type ShortcutKeys } from './shortcutKeys';
import type { ShortcutId } from './shortcutRegistry';

/**
 * The action of each shortcut, or null if it does nothing now. If several have the same keys, the first one runs.
 * Shortcuts that the user can't change are listed by their keys.
 */
type ShortcutActions = readonly (readonly [shortcut: ShortcutId | ShortcutKeys, action: (() => void) | null])[];

/** Handles the keyboard shortcuts of the main window. None of them runs while a modal layer is open. */
export function useShellShortcuts(actions: ShortcutActions): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.isComposing) return; // The keys belong to the input method.
    const match = actions.find(([it]) => isPressed(event, typeof it === 'string' ? getShortcutKeys(it) : it));
    if (!match?.[1]) return;
    // Even if no action runs. Otherwise the browser would open a window or reload the page.
    event.preventDefault();
    if (isModalOpen() || isInModal(event.target)) return;
    closeMenus();
    match[1]();
  });

  useEffect(() => {
    const listening = new AbortController();
    for (const type of ['keydown', FRAME_KEYDOWN] as const) window.addEventListener(type, onKeyDown, listening);
    return () => listening.abort();
  }, []);
}

/** Returns whether the key press was for a modal layer. That layer may have closed because of it. */
function isInModal(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[aria-modal="true"]') !== null;
}

/**
 * Returns whether the event triggers a shortcut. In a text field, a key without Control, Command or Alt is text, except
 * for Escape if the field doesn't use it.
 */
function isPressed(event: KeyboardEvent, keys: ShortcutKeys): boolean {
  if (!matchesShortcut(event, keys)) return false;
  const isText = event.key === 'Escape' ? event.defaultPrevented : isTextField(event.target);
  return Boolean(keys.mod || keys.alt) || !isText;
}
