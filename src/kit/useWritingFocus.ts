import { type RefObject, useEffect } from 'react';
import { readDeviceStorage, writeDeviceStorage } from '../foundation/device/deviceStorage';
import { getLocale } from '../i18n/localeStore';
import { focusRegion } from './dialogs/focusInside';
import { isModalOpen } from './dialogs/useModalFocus';
import { isFocusFree, watchLostFocus } from './dialogs/watchLostFocus';
import { isTextField } from './isTextField';
import { isWritingKey } from './isWritingKey';

const EAST_ASIAN_LETTER = /\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Hangul}/u;
const INPUT_METHOD_STORAGE_KEY = 'quorvanel:input-method';
const WRITE_EVENT = 'qv:write-message';

/**
 * Focuses the message field, or the page as a whole if it has none. Call this after opening the page, and before
 * closing a dialog over it.
 */
export function focusMessageField(): void {
  // A message field that appears takes the focus from there.
  focusRegion(document.querySelector<HTMLElement>('main'));
  requestAnimationFrame(() => window.dispatchEvent(new Event(WRITE_EVENT)));
}

/**
 * Focuses the message field in the container from the start, if nothing else has the focus. With a screen reader, a
 * field that waits for the first letter never gets it, because letters outside text fields are commands there.
 * The field also gets the focus when the user types or pastes, unless they are in another field, a menu is open, or
 * something covers the page, and if a button disappears or is disabled when it is pressed, such as "Regenerate" or
 * "Stop".
 * Input methods for Chinese, Japanese and Korean only work if the field has the focus before the first key is pressed.
 * Users who read or have typed one of these languages therefore get the focus there again after each click on a button
 * or beside all controls, even if the click first opened a menu or a dialog.
 */
export function useWritingFocus(container: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const findField = () =>
      container.current?.querySelector<HTMLElement>('[contenteditable="true"], textarea:read-write');
    if (isFocusFree()) findField()?.focus();

    function onKeyDown(event: KeyboardEvent) {
      if (!isWritingKey(event) || event.defaultPrevented || isTextField(document.activeElement)) return;
      if (isModalOpen() || document.querySelector('.qv-menu')) return;
      // The browser inserts the text after this event, into the element that has the focus by then.
      const field = findField();
      if (field && isInSight(field)) field.focus();
    }
    const listening = new AbortController();
    window.addEventListener(WRITE_EVENT, () => isFocusFree() && findField()?.focus(), listening);
    window.addEventListener('keydown', onKeyDown, listening);
    watchLostFocus(() => findField()?.focus(), listening.signal);
    const noteInputMethod = ({ data, inputType }: InputEvent) => {
      // Pasted text needs no input method.
      if (inputType.startsWith('insertFrom') || !EAST_ASIAN_LETTER.test(data ?? '') || hasInputMethod()) return;
      writeDeviceStorage(INPUT_METHOD_STORAGE_KEY, 'true');
    };
    window.addEventListener('beforeinput', noteInputMethod, listening);
    /** Buttons that were clicked since the field last took the focus. */
    const clicked = new Set<Element | null>();
    const onClick = ({ detail }: MouseEvent) => {
      if (detail > 0) clicked.add(document.activeElement); // not pressed with a key
      requestAnimationFrame(takeFromMouse);
    };
    // Captures the event: what the click opens takes the focus at once.
    window.addEventListener('click', onClick, { capture: true, signal: listening.signal });
    // A menu or dialog gives the focus back to its button when it closes.
    window.addEventListener('focusin', () => requestAnimationFrame(takeFromMouse), listening);
    takeFromMouse();
    function takeFromMouse() {
      if (!hasInputMethod() || isModalOpen() || document.querySelector('.qv-menu')) return;
      const focused = document.activeElement;
      // After a key press, the focus is visible.
      const isByMouse = clicked.has(focused) || !focused?.matches(':focus-visible');
      const isOnButton = isByMouse && focused?.matches('button');
      const isBesideControls = isFocusFree() || (isByMouse && focused?.matches('aside, nav'));
      if (!isOnButton && !(isBesideControls && getSelection()?.isCollapsed)) return;
      clicked.clear();
      findField()?.focus();
    }
    return () => listening.abort();
  }, [container]);
}

/** Whether the user reads Chinese, Japanese or Korean, or has typed one of them on this device. */
function hasInputMethod(): boolean {
  const languages = [getLocale(), ...navigator.languages];
  return languages.some((tag) => /^(zh|ja|ko)/.test(tag)) || readDeviceStorage(INPUT_METHOD_STORAGE_KEY) !== null;
}

function isInSight(field: HTMLElement): boolean {
  const { left, top } = field.getBoundingClientRect();
  return field.contains(document.elementFromPoint(left + 1, top + 1));
}
