import { type RefObject, useEffect } from 'react';
import { ignoreHeldPress } from '../ignoreHeldPress';
import { keepTabInside, tabStopsIn } from './focusInside';
import { rememberFocus } from './keepFocusPlace';

let openLayers = 0;

/** Whether a modal surface covers the page. Code behind it must not take the focus or act on keys. */
export function isModalOpen(): boolean {
  return openLayers > 0;
}

/** Whether no control has the focus, and no modal surface is open. */
export function isFocusFree(): boolean {
  return Boolean(document.activeElement?.matches('body, main')) && !isModalOpen();
}

/**
 * Focus trap: moves the focus into a modal surface, keeps Tab inside it and restores the focus when it closes, unless
 * other code has moved it by then. The element with `data-initial-focus` is focused first, or else the first control.
 */
export function useModalFocus(surface: RefObject<HTMLElement | null>, isOpen = true): void {
  useEffect(() => {
    const element = surface.current;
    if (!isOpen || !element) return;
    const giveFocusBack = rememberFocus();
    openLayers += 1;

    if (!element.contains(document.activeElement)) {
      const initial = element.querySelector<HTMLElement>('[data-initial-focus]') ?? tabStopsIn(element)[0] ?? element;
      initial.focus({ preventScroll: true });
    }

    let lastFocused = document.activeElement as HTMLElement | null;
    const onFocusIn = ({ target }: FocusEvent) => {
      lastFocused = target as HTMLElement;
    };
    const onKeyDown = (event: KeyboardEvent) => {
      ignoreHeldPress(event);
      // A field that was left with Enter or Escape has lost the focus, but Tab continues from there.
      if (event.key === 'Tab' && document.activeElement === document.body) lastFocused?.focus();
      const focused = document.activeElement;
      // A menu or a second dialog on top of this one handles its own keys.
      const isInAnotherLayer = !element.contains(focused) && focused?.closest('.qv-menu, [aria-modal="true"]');
      if (!isInAnotherLayer) keepTabInside(event, element);
    };
    element.addEventListener('focusin', onFocusIn);
    document.addEventListener('keydown', onKeyDown, true);
    return () => {
      openLayers -= 1;
      element.removeEventListener('focusin', onFocusIn);
      document.removeEventListener('keydown', onKeyDown, true);
      const focused = document.activeElement;
      if (!focused || focused === document.body || element.contains(focused)) giveFocusBack();
    };
  }, [surface, isOpen]);
}
