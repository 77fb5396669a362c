type KeyPress = Pick<KeyboardEvent, 'key' | 'repeat' | 'target' | 'preventDefault' | 'stopPropagation'>;

/**
 * Ignores repeated Enter and Space events on controls. If the key that opened a menu or dialog is held a moment too
 * long, it would also press the control that is focused there, such as the "Delete" of a confirmation.
 */
export function ignoreHeldPress(event: KeyPress): void {
  if (!event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
  if (!(event.target as Element).matches('button, a, [role^="menuitem"]')) return;
  event.preventDefault();
  event.stopPropagation();
}
