import type { MouseEvent } from 'react';
import { focusRegion } from '../../kit/dialogs/keepFocusPlace';

/**
 * Call this when a click removes its own button. After a key press, the focus moves to the message, and Tab continues
 * from its start.
 */
export function stayAtMessage({ detail, currentTarget }: MouseEvent): void {
  // After a mouse click, the message field may take the focus.
  if (detail === 0) focusRegion(currentTarget.closest<HTMLElement>('article'));
}
