const CANDIDATES = 'button, a[href], input, select, textarea, [tabindex], [contenteditable="true"]';

/** The elements that Tab reaches inside a container, in order. */
export function tabStopsIn(container: Element): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(CANDIDATES)].filter(
    (element) =>
      element.tabIndex >= 0 &&
      !element.matches(':disabled') &&
      element.checkVisibility({ visibilityProperty: true }) &&
      element.getClientRects().length > 0,
  );
}

/** Lets Tab go round inside a container instead of leaving it. */
export function keepTabInside(
  event: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'preventDefault'>,
  container: HTMLElement,
): void {
  if (event.key !== 'Tab') return;
  const stops = tabStopsIn(container);
  const first = stops[0] ?? container;
  const last = stops.at(-1) ?? container;
  const focused = document.activeElement;
  const isOutside = focused === container || !container.contains(focused);

  if (event.shiftKey && (isOutside || focused === first)) {
    event.preventDefault();
    last.focus();
  } else if (!event.shiftKey && (isOutside || focused === last)) {
    event.preventDefault();
    first.focus();
  }
}
