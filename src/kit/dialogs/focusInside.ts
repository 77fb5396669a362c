const CANDIDATES = 'button, a[href], input, select, textarea, [tabindex], [contenteditable="true"]';

/** Returns the elements that Tab reaches inside a container, in order. */
export function tabStopsIn(container: Element): HTMLElement[] {
  return [...container.querySelectorAll<HTMLElement>(CANDIDATES)].filter(
    (element) =>
      element.tabIndex >= 0 &&
      !element.matches(':disabled') &&
      element.checkVisibility({ visibilityProperty: true }) &&
      element.getClientRects().length > 0,
  );
}

/** Focus trap: keeps Tab inside a container by wrapping around at both ends. */
export function keepTabInside(
  event: Pick<KeyboardEvent, 'key' | 'shiftKey' | 'preventDefault'>,
  container: HTMLElement,
): void {
  if (event.key !== 'Tab') return;
  const stops = tabStopsIn(container);
  const first = stops[0] ?? container;
  const last = stops.at(-1) ?? container;
  const focused = document.activeElement ?? container;
  const isOutside = focused === container || !container.contains(focused);
  // The focus can also be on a region as a whole, which isn't a tab stop.
  const isAtStart = focused === first || isAfter(first, focused);
  const isAtEnd = focused === last || isAfter(focused, last);

  if (event.shiftKey && (isOutside || isAtStart)) {
    event.preventDefault();
    last.focus();
  } else if (!event.shiftKey && (isOutside || isAtEnd)) {
    event.preventDefault();
    first.focus();
  }
}

function isAfter(element: Element, other: Element): boolean {
  return (other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
}
