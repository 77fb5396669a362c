import { type RefObject, useEffect, useEffectEvent } from 'react';
import { isFocusFree } from '../kit/dialogs/watchLostFocus';
import { matchesShortcut } from './shortcutKeys';
import { isTextField } from './useShellShortcuts';

/**
 * Ctrl+A selects all of the region in which somebody reads. The browser would take the whole page up to a text field, and
 * then copy nothing.
 */
export function useSelectAll(region: RefObject<HTMLElement | null>, onBefore?: () => void): void {
  const selectAll = useEffectEvent((event: KeyboardEvent, pressed: EventTarget | null) => {
    // A press on text leaves the focus to the page.
    const place = isFocusFree() ? pressed : event.target;
    if (!region.current?.contains(place as Node | null) || isTextField(event.target)) return;
    if (!matchesShortcut(event, { key: 'a', mod: true })) return;
    event.preventDefault();
    onBefore?.();
    window.getSelection()?.selectAllChildren(region.current);
  });

  useEffect(() => {
    const listening = new AbortController();
    let pressed: EventTarget | null = null;
    const onPointerDown = ({ target }: PointerEvent) => {
      pressed = target;
    };
    window.addEventListener('pointerdown', onPointerDown, listening);
    window.addEventListener('keydown', (event) => selectAll(event, pressed), listening);
    return () => listening.abort();
  }, []);
}
