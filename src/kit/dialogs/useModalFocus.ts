import { type RefObject, useEffect } from 'react';
import { ignoreHeldPress } from '../ignoreHeldPress';
import { keepTabInside, rememberFocus, tabStopsIn } from './focusInside';

let openLayers = 0;

/** Whether something modal lies over the page. Nothing behind it may take the focus or act on keys. */
export function isModalOpen(): boolean {
  return openLayers > 0;
}

/**
 * Focus trap: moves the focus into a modal surface, keeps Tab inside it, and gives the focus back when it closes,
 * unless somebody has handed it on by then. The element with `data-initial-focus` gets it first, else the first
 * control.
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

    const onKeyDown = (event: KeyboardEvent) => {
      ignoreHeldPress(event);
      const focused = document.activeElement;
      // A menu or a second dialog on top of this one looks after its own keys.
      const isInAnotherLayer = !element.contains(focused) && focused?.closest('.qv-menu, [aria-modal="true"]');
      if (!isInAnotherLayer) keepTabInside(event, element);
    };
    document.addEventListener('keydown', onKeyDown, true);
    return () => {
      openLayers -= 1;
      document.removeEventListener('keydown', onKeyDown, true);
      const focused = document.activeElement;
      if (!focused || focused === document.body || element.contains(focused)) giveFocusBack();
    };
  }, [surface, isOpen]);
}
