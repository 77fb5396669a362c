import { isTextField } from '../kit/isTextField';

/**
 * Shows the browser's context menu only on text fields, links, images and selected text. Elsewhere it contains nothing
 * useful for an app.
 */
export function limitBrowserMenu(): void {
  document.addEventListener('contextmenu', (event) => {
    const { target } = event;
    const hasUse = isTextField(target) || (target instanceof Element && target.closest('a[href], img'));
    if (!hasUse && !isOnSelection(event)) event.preventDefault();
  });
}

function isOnSelection({ clientX, clientY }: MouseEvent): boolean {
  const selection = window.getSelection();
  if (!selection || selection.isCollapsed) return false;
  return [...selection.getRangeAt(0).getClientRects()].some(
    ({ left, right, top, bottom }) => clientX >= left && clientX <= right && clientY >= top && clientY <= bottom,
  );
}
