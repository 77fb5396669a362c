import { type RefObject, useEffect } from 'react';
import { latinKey } from '../../../common/latinKey';
import { getLocale } from '../../i18n/localeStore';
import { isModalOpen } from '../../kit/dialogs/useModalFocus';
import { isFocusFree, watchLostFocus } from '../../kit/dialogs/watchLostFocus';
import { isTextField } from '../../shortcuts/useShellShortcuts';

/**
 * Lets the user write without reaching for the message field in the container: it takes the focus as soon as somebody
 * types or pastes, unless they are in another field, or a menu is open, or something lies over the page. It also gets
 * the focus of a button that its own press took away or switched off, such as "Regenerate" or "Stop". With `isReady` it
 * takes what nothing else has from the start, such as after a message that was sent from the surface before.
 *
 * Chinese, Japanese and Korean need an input method, which only works in a field that has the focus before the first key. So
 * there it has it from the start, and again after each press of the mouse on the sidebar.
 */
export function useWritingFocus(container: RefObject<HTMLElement | null>, { isReady }: { isReady: boolean }): void {
  useEffect(() => {
    const findField = () => container.current?.querySelector<HTMLElement>('[contenteditable="true"]');
    const needsInputMethod = [getLocale(), ...navigator.languages].some((tag) => /^(zh|ja|ko)/.test(tag));
    if ((isReady || needsInputMethod) && isFocusFree()) findField()?.focus();

    function onKeyDown(event: KeyboardEvent) {
      const { key, ctrlKey, metaKey, altKey, defaultPrevented } = event;
      const isText = [...key].length === 1 && key !== ' ' && !ctrlKey && !metaKey && !altKey;
      // The browser pastes after this event, into what has the focus by then.
      const isPaste = latinKey(event).toLowerCase() === 'v' && (ctrlKey || metaKey) && !altKey;
      if (!(isText || isPaste) || defaultPrevented || isTextField(document.activeElement)) return;
      if (isModalOpen() || document.querySelector('.qv-menu')) return;
      const field = findField();
      if (field && isInSight(field)) field.focus();
    }
    const listening = new AbortController();
    window.addEventListener('keydown', onKeyDown, listening);
    watchLostFocus(() => findField()?.focus(), listening.signal);
    if (needsInputMethod) {
      takeFromSidebar();
      window.addEventListener('click', () => requestAnimationFrame(takeFromSidebar), listening);
    }
    function takeFromSidebar() {
      const isClicked = document.activeElement?.matches('nav button:not(:focus-visible, main *)');
      if (isClicked && !isModalOpen() && !document.querySelector('.qv-menu')) findField()?.focus();
    }
    return () => listening.abort();
  }, [container, isReady]);
}

function isInSight(field: HTMLElement): boolean {
  const { left, top } = field.getBoundingClientRect();
  return field.contains(document.elementFromPoint(left + 1, top + 1));
}
