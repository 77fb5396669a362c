import { type RefObject, useEffect } from 'react';
import { isModalOpen } from '../../shell/kit/useModalFocus';
import { isTextField } from '../../shell/shortcuts/useShellShortcuts';

/**
 * Lets the user write without reaching for the message field in the container: it takes the focus as soon as somebody
 * types or pastes, unless they are in another field, or a menu is open, or something lies over the page. With `isReady` it also
 * takes what nothing else has, such as after a message that was sent from the surface before.
 */
export function useWritingFocus(container: RefObject<HTMLElement | null>, { isReady }: { isReady: boolean }): void {
  useEffect(() => {
    const findField = () => container.current?.querySelector<HTMLElement>('[contenteditable="true"]');
    const isFocusFree = document.activeElement?.matches('body, main');
    if (isReady && isFocusFree && !isModalOpen()) findField()?.focus();

    function onKeyDown({ key, ctrlKey, metaKey, altKey, defaultPrevented }: KeyboardEvent) {
      const isText = [...key].length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
      // The browser pastes after this event, into what has the focus by then.
      const isPaste = key.toLowerCase() === 'v' && (ctrlKey || metaKey) && !altKey;
      if (!(isText || isPaste) || defaultPrevented || isTextField(document.activeElement)) return;
      if (isModalOpen() || document.querySelector('.qv-menu')) return;
      const field = findField();
      if (field && isInSight(field)) field.focus();
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [container, isReady]);
}

function isInSight(field: HTMLElement): boolean {
  const { left, top } = field.getBoundingClientRect();
  return field.contains(document.elementFromPoint(left + 1, top + 1));
}
