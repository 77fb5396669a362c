import { type RefObject, useEffect, useRef, useState } from 'react';
import { useEscapeKey } from '../../kit/useEscapeKey';

const PREVIEW_CLOSE_DELAY_MS = 180;
const SWITCH = '[data-sidebar-switch]';
/** It goes with the sidebar, but stands beside it. */
const EDGE = '[role="separator"]';

/**
 * Whether the sidebar has its place beside the page, and whether a collapsed one is shown over the page for as long as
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
      // The pointer is in a menu of the sidebar, which stands outside of it.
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
 * The button that opens the sidebar and the one that closes it take turns. A sidebar that slides in is there for the focus
 * only some frames later.
 */
function focusSwitch(framesLeft = 30): void {
  requestAnimationFrame(() => {
    const button = document.querySelector<HTMLElement>(`${SWITCH}:not([inert] *)`);
    button?.focus();
    if (document.activeElement !== button && framesLeft > 0) focusSwitch(framesLeft - 1);
  });
}

export type SidebarVisibility = ReturnType<typeof useSidebarVisibility>;
