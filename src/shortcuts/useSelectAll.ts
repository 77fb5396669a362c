import { type RefObject, useEffect, useEffectEvent } from 'react';
import { matchesShortcut } from './shortcutKeys';
import { isTextField } from './useShellShortcuts';

/**
 * Ctrl+A selects all of the region in which somebody reads. The browser would take the whole page up to a text field, and
 * then copy nothing.
 */
export function useSelectAll(region: RefObject<HTMLElement | null>, onBefore?: () => void): void {
  const selectAll = useEffectEvent((event: KeyboardEvent) => {
    // A click into text leaves the focus to the page, and the place of the click in the selection.
    const place = event.target === document.body ? window.getSelection()?.anchorNode : event.target;
    if (!region.current?.contains(place as Node | null) || isTextField(event.target)) return;
    if (!matchesShortcut(event, { key: 'a', mod: true })) return;
    event.preventDefault();
    onBefore?.();
    window.getSelection()?.selectAllChildren(region.current);
  });

  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => selectAll(event);
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}
