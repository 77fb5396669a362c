import { type RefObject, useEffect } from 'react';

/**
 * Lets the user write without reaching for the message field in the container: it takes the focus as soon as somebody
 * types, unless they are in another field or in a menu. With `isReady` it also takes what nothing else has, such as
 * after a message that was sent from the surface before.
 */
export function useWritingFocus(container: RefObject<HTMLElement | null>, { isReady }: { isReady: boolean }): void {
  useEffect(() => {
    const focusField = () => container.current?.querySelector<HTMLElement>('[contenteditable="true"]')?.focus();
    if (isReady && document.activeElement === document.body) focusField();

    function onKeyDown({ key, ctrlKey, metaKey, altKey, defaultPrevented }: KeyboardEvent) {
      const isText = [...key].length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
      if (isText && !defaultPrevented && !isBusyElsewhere()) focusField();
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [container, isReady]);
}

function isBusyElsewhere(): boolean {
  const field = document.activeElement?.closest('input, textarea, select, [contenteditable="true"]');
  return Boolean(field || document.querySelector('[role="menu"], [aria-modal="true"]'));
}
