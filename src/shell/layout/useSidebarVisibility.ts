import { type RefObject, useEffect, useRef, useState } from 'react';
import { useEscapeKey } from '../../kit/useEscapeKey';

const PREVIEW_CLOSE_DELAY_MS = 180;
const SWITCH = '[data-sidebar-switch]';
/** The edge for resizing. It disappears with the sidebar, but isn't inside it. */
const EDGE = '[role="separator"]';

/**
 * Controls whether the sidebar is open beside the page, and whether a collapsed one is previewed over the page while
 * the pointer is on it.
 */
export function useSidebarVisibility(frame: RefObject<HTMLElement | null>, isMobile: boolean) {
  const [isOpen, setIsOpen] = useState(!isMobile);
  const [isPreviewOpen, setIsPreviewOpen] = useState(false);
  const closeTimer = useRef<number | undefined>(undefined);
  useEffect(() => () => window.clearTimeout(closeTimer.current), []);

  function closePreview() {
    window.clearTimeout(closeTimer.current);
    setIsPreviewOpen(false);
  }

  function openPreview() {
    window.clearTimeout(closeTimer.current);
    if (!isOpen && !isMobile) setIsPreviewOpen(true);
  }

  function closePreviewSoon() {
    window.clearTimeout(closeTimer.current);
    closeTimer.current = window.setTimeout(() => {
      // The pointer is in a menu of the sidebar, which isn't inside the sidebar's element.
      if (frame.current?.querySelector('[aria-expanded="true"]')) closePreviewSoon();
      else setIsPreviewOpen(false);
    }, PREVIEW_CLOSE_DELAY_MS);
  }

  const [wasMobile, setWasMobile] = useState(isMobile);
  if (isMobile !== wasMobile) {
    setWasMobile(isMobile);
    setIsOpen(!isMobile);
    setIsPreviewOpen(false);
  }
  useEscapeKey(closePreview, isPreviewOpen);

  return {
    isOpen,
    isPreviewOpen,
    setOpen(next: boolean) {
      const focused = document.activeElement;
      const losesFocus = focused?.matches(next ? SWITCH : EDGE) || (!next && frame.current?.contains(focused));
      closePreview();
      setIsOpen(next);
      if (losesFocus) focusSwitch();
    },
    openPreview,
    closePreview,
    closePreviewSoon,
  };
}

/**
 * Focuses the button that opens the sidebar or the one that closes it: only one of them is there. Retries for some
 * frames, because a sidebar that slides in can't be focused at once.
 */
function focusSwitch(framesLeft = 30): void {
  requestAnimationFrame(() => {
    const button = document.querySelector<HTMLElement>(`${SWITCH}:not([inert] *)`);
    button?.focus();
    if (document.activeElement !== button && framesLeft > 0) focusSwitch(framesLeft - 1);
  });
}

export type SidebarVisibility = ReturnType<typeof useSidebarVisibility>;
