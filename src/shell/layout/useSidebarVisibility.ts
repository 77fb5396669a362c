import { type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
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

  function setOpen(next: boolean) {
    const focused = document.activeElement;
    const losesFocus = focused?.matches(next ? SWITCH : EDGE) || (!next && frame.current?.contains(focused));
    // Rendered at once, and focused before the message field could take the free focus.
    flushSync(() => {
      closePreview();
      setIsOpen(next);
    });
    if (losesFocus) focusSwitch();
  }

  // In a narrow window, the open sidebar covers the page.
  useEscapeKey(() => (isPreviewOpen ? closePreview() : setOpen(false)), isPreviewOpen || (isMobile && isOpen));

  return {
    isOpen,
    isPreviewOpen,
    setOpen,
    openPreview,
    closePreview,
    closePreviewSoon,
  };
}

/** Focuses the button that opens the sidebar or the one that closes it: only one of them is there. */
function focusSwitch(): void {
  document.querySelector<HTMLElement>(`${SWITCH}:not([inert] *)`)?.focus();
}

export type SidebarVisibility = ReturnType<typeof useSidebarVisibility>;
