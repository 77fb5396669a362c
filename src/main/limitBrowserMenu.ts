import { isTextField } from '../shortcuts/useShellShortcuts';

/** The browser's own menu is for what can be copied, opened or corrected. Elsewhere it offers only what a browser does. */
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
