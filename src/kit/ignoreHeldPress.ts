type KeyPress = Pick<KeyboardEvent, 'key' | 'repeat' | 'target' | 'preventDefault' | 'stopPropagation'>;

/**
 * Enter or the space bar, held a moment too long, would also press what has the focus in the menu or dialog that it
 * opened, such as the "Delete" that was meant to ask first.
 */
export function ignoreHeldPress(event: KeyPress): void {
  if (!event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
  if (!(event.target as Element).matches('button, a, [role^="menuitem"]')) return;
  event.preventDefault();
  event.stopPropagation();
}
