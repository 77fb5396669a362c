import type { MouseEvent } from 'react';
import { focusRegion } from '../../kit/dialogs/focusInside';

/** For a button that its own press takes away: the keyboard stays at the message, and Tab goes on from its start. */
export function stayAtMessage({ detail, currentTarget }: MouseEvent): void {
  // After a click with the pointer, the message field may have the keyboard.
  if (detail === 0) focusRegion(currentTarget.closest<HTMLElement>('article'));
}
