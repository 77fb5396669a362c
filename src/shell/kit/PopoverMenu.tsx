import { type ReactNode, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { keepTabInside, moveWithArrows, tabStopsIn } from './focusInside';
import { type PopoverPlacement, placePopover } from './placePopover';
import { useEscapeKey } from './useEscapeKey';
import './PopoverMenu.css';

export interface PopoverMenuProps {
  anchorEl?: Element | null;
  /** A point in viewport pixels, such as that of a right click. Wins over `anchorEl`. */
  anchorPoint?: { x: number; y: number } | null;
  /** The menu asks to be closed; the caller unmounts it. */
  onClose: () => void;
  placement?: PopoverPlacement;
  align?: 'start' | 'end';
  minWidth?: number;
  /** Opaque, without the blur behind it. */
  solid?: boolean;
  role?: string;
  ariaLabel?: string;
  className?: string;
  children: ReactNode;
}

export function PopoverMenu({
  anchorEl,
  anchorPoint,
  onClose,
  placement = 'bottom',
  align = 'start',
  minWidth = 132,
  solid = false,
  role = 'menu',
  ariaLabel,
  className,
  children,
}: PopoverMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const [position, setPosition] = useState<{ top: number; left: number } | null>(null);
  const pointX = anchorPoint?.x;
  const pointY = anchorPoint?.y;

  useLayoutEffect(() => {
    const element = menu.current;
    if (!element) return;
    const place = () => {
      const anchor =
        pointX !== undefined && pointY !== undefined
          ? new DOMRect(pointX, pointY, 0, 0)
          : anchorEl?.getBoundingClientRect();
      if (!anchor) return;
      const size = { width: element.offsetWidth, height: element.offsetHeight };
      const viewport = { width: window.innerWidth, height: window.innerHeight };
      setPosition(placePopover(anchor, size, viewport, placement, align));
    };
    place();
    const sizeObserver = new ResizeObserver(place);
    sizeObserver.observe(element);
    window.addEventListener('resize', place);
    return () => {
      sizeObserver.disconnect();
      window.removeEventListener('resize', place);
    };
  }, [anchorEl, pointX, pointY, placement, align]);

  const isOnDialog = Boolean(anchorEl?.closest('[aria-modal="true"], .qv-popover-menu--on-dialog'));
  useEscapeKey(onClose);
  useOutsidePress(menu, anchorEl, onClose);
  useKeyboardEntry(menu, position !== null);

  return createPortal(
    // biome-ignore lint/a11y/useAriaPropsSupportedByRole: the role comes from the caller
    // biome-ignore lint/a11y/noStaticElementInteractions: the role comes from the caller
    <div
      ref={menu}
      role={role}
      aria-label={ariaLabel}
      tabIndex={-1}
      className={[
        'qv-menu',
        'qv-popover-menu',
        'selectable',
        solid && 'qv-menu--solid',
        isOnDialog && 'qv-popover-menu--on-dialog',
        className,
      ]
        .filter(Boolean)
        .join(' ')}
      style={{ minWidth, ...(position ?? { top: -9999, left: -9999, visibility: 'hidden' }) }}
      onMouseDown={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        if (!event.currentTarget.contains(event.target as Node)) return;
        keepTabInside(event, event.currentTarget);
        if (role === 'menu') moveWithArrows(event, event.currentTarget);
      }}
    >
      {children}
    </div>,
    document.body,
  );
}

/** A press on the anchor does not count: its own click handler opens and closes the menu. */
function useOutsidePress(
  menu: RefObject<HTMLElement | null>,
  anchorEl: Element | null | undefined,
  onClose: () => void,
) {
  const close = useEffectEvent(onClose);

  useEffect(() => {
    if (menu.current && anchorEl) anchorOfMenu.set(menu.current, anchorEl);
    const onPointerDown = (event: PointerEvent) => {
      const path = event.composedPath();
      const isInside = [menu.current, anchorEl].some((element) => element && path.includes(element));
      if (!isInside && !isInSubmenuOf(menu.current, event.target)) close();
    };
    window.addEventListener('pointerdown', onPointerDown, true);
    return () => window.removeEventListener('pointerdown', onPointerDown, true);
  }, [menu, anchorEl]);
}

const anchorOfMenu = new WeakMap<Element, Element>();

/** A submenu hangs from a row of its menu but stands beside it in the document. */
function isInSubmenuOf(menu: Element | null, target: EventTarget | null): boolean {
  let pressed = target instanceof Element ? target.closest('.qv-popover-menu') : null;
  while (pressed && pressed !== menu) pressed = anchorOfMenu.get(pressed)?.closest('.qv-popover-menu') ?? null;
  return pressed !== null;
}

/**
 * The menu stands at the end of the document, far from its trigger in the Tab order. Whoever opened it with the
 * keyboard therefore starts on its first row and returns to the trigger when it closes.
 */
function useKeyboardEntry(menu: RefObject<HTMLElement | null>, isPlaced: boolean) {
  useEffect(() => {
    const element = menu.current;
    const trigger = document.activeElement;
    if (!isPlaced || !element || !(trigger instanceof HTMLElement) || element.contains(trigger)) return;
    // A text field always counts as focus-visible, so it says nothing about how the menu was opened.
    if (trigger.matches(':focus-visible:not(input, textarea, [contenteditable])')) {
      tabStopsIn(element)[0]?.focus({ preventScroll: true });
    }
    return () => {
      if (document.activeElement === document.body) trigger.focus({ preventScroll: true });
    };
  }, [menu, isPlaced]);
}
