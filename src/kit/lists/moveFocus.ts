import type { KeyboardEvent } from 'react';

/** Handles the arrow keys, Home and End in a list or grid that is a single tab stop. */
export function moveFocus(event: KeyboardEvent<HTMLElement>, selector: string): void {
  const items = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)];
  const index = items.findIndex((item) => item.contains(document.activeElement));
  const topOf = (item: HTMLElement | undefined) => item?.getBoundingClientRect().top;
  const columns = items.filter((item) => topOf(item) === topOf(items[0])).length;
  const targets: Record<string, number> = {
    ArrowDown: index + columns,
    ArrowUp: index - columns,
    Home: 0,
    End: items.length - 1,
    ...(columns > 1 && { ArrowLeft: index - 1, ArrowRight: index + 1 }),
  };
  const target = targets[event.key];
  if (index < 0 || target === undefined) return;
  event.preventDefault();
  items[target]?.focus();
}
