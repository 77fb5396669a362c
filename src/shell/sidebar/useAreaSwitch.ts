/*
 * Turns tab clicks, keys and horizontal wheel movement into a change of area, with a slide
 * animation and care for the focus. Wheel events pass through the swipe state machine, whose state
 * lives in a ref, and a completed swipe takes the same path as a click. The slide is driven by a
 * data attribute on the root element, which one timer shared by the module removes again.
 */
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { AREA_PANEL_ID, areaTabId } from './AreaTabs';
import { type AreaDirection, neighbourArea, type SidebarArea } from './sidebarAreas';
import { advanceSwipeGesture, newSwipeGesture } from './swipeGesture';

const TRANSITION_MS = 240;
const NO_SWIPE = 'input[type="range"], [role="slider"], [data-sidebar-swipe="ignore"]';
const TEXT_FIELD = 'input, textarea, select, [contenteditable="true"]';

/** Switches between the areas with their tabs, the keyboard, or a horizontal swipe over the sidebar. */
export function useAreaSwitch(
  sidebar: RefObject<HTMLElement | null>,
  areas: readonly SidebarArea[],
  active: SidebarArea,
  onNavigate: () => void,
) {
  const gesture = useRef(newSwipeGesture());

  function switchArea(area: SidebarArea, source: 'pointer' | 'keyboard' | 'swipe') {
    // A swipe keeps its state, whose latch stops the rest of the same movement from switching
    // again.
    if (source !== 'swipe') gesture.current = newSwipeGesture();
    const panel = document.getElementById(AREA_PANEL_ID);
    // Checked before the area opens, since the focused element may disappear with the panel's old
    // content.
    const takesFocus = source === 'keyboard' || panel?.contains(document.activeElement);
    // Choosing the active area gives 0: nothing slides, but the area still opens.
    const distance = areas.indexOf(area) - areas.indexOf(active);
    if (distance !== 0) slideIn(sidebar.current?.closest('.qv-web-root'), distance > 0 ? 'next' : 'previous');
    area.open();
    onNavigate();
    if (takesFocus) {
      // Waits a frame, so that the new area can be rendered before its tab is focused.
      requestAnimationFrame(() => document.getElementById(areaTabId(area))?.focus({ preventScroll: true }));
    }
  }

  // An effect event sees the latest areas, so the wheel listener needn't be attached again for
  // each change.
  const switchToNeighbour = useEffectEvent((direction: AreaDirection) => {
    const neighbour = neighbourArea(areas, active, direction);
    if (neighbour) switchArea(neighbour, 'swipe');
  });

  const canSwipe = areas.length > 1;
  useEffect(() => {
    const element = sidebar.current;
    if (!element || !canSwipe) return;
    const onWheel = (event: WheelEvent) => {
      // Trackpad pinches arrive as wheel events with `ctrlKey` set.
      if (event.defaultPrevented || event.ctrlKey || event.shiftKey || event.altKey || event.metaKey) return;
      const target = event.target instanceof Element ? event.target : null;
      // A text field blocks swipes only while it has the focus.
      if (target?.closest(NO_SWIPE) || target?.closest(TEXT_FIELD)?.contains(document.activeElement)) return;
      // From right to left the next area lies on the other side, so the sign is turned.
      const step = advanceSwipeGesture(gesture.current, {
        deltaX: getComputedStyle(element).direction === 'rtl' ? -event.deltaX : event.deltaX,
        deltaY: event.deltaY,
        deltaMode: event.deltaMode,
        timestampMs: event.timeStamp,
      });
      gesture.current = step.state;
      if (step.capture && event.cancelable) event.preventDefault();
      if (step.direction) switchToNeighbour(step.direction);
    };
    // In a passive listener `preventDefault` would have no effect.
    element.addEventListener('wheel', onWheel, { passive: false });
    return () => element.removeEventListener('wheel', onWheel);
  }, [sidebar, canSwipe]);

  return switchArea;
}

let slideTimer: ReturnType<typeof setTimeout> | undefined;

function slideIn(root: Element | null | undefined, direction: 'next' | 'previous'): void {
  if (!(root instanceof HTMLElement) || matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  // A timer left from the previous slide would cut this one short.
  clearTimeout(slideTimer);
  delete root.dataset.sidebarAreaTransition;
  // The animation starts again only after a layout without the attribute.
  void root.offsetWidth;
  root.dataset.sidebarAreaTransition = direction;
  slideTimer = setTimeout(() => delete root.dataset.sidebarAreaTransition, TRANSITION_MS);
}
