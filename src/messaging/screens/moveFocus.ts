import type { KeyboardEvent } from 'react';

/** Arrow keys, Home and End inside a list that is one stop of the tab key. */
export function moveFocus(event: KeyboardEvent<HTMLElement>, selector: string): void {
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)];
  const index = items.findIndex((item) => item.contains(document.activeElement));
  const target = { ArrowDown: index + 1, ArrowUp: index - 1, Home: 0, End: items.length - 1 }[event.key];
  if (index < 0 || target === undefined) return;
  event.preventDefault();
  items[target]?.focus();
}
