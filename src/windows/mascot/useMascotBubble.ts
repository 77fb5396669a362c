import { type MouseEvent, useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

const CLOSE_DELAY_MS = 680;
const EMPTY_CLOSE_DELAY_MS = 4200;

/** Opens and closes the mascot's bubble, and keeps its text while it is closed. */
export function useMascotBubble(isPointerOnMascot: boolean, onClose: () => void) {
  const [isOpen, setIsOpen] = useState(false);
  const [text, setText] = useState('');
  const [isPointerOver, setIsPointerOver] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  /** Opened with a click. The field gets the focus a moment later. */
  const [isOpenedToWrite, setIsOpenedToWrite] = useState(false);
  const isEmpty = text.trim() === '';
  const field = useRef<HTMLTextAreaElement>(null);

  const open = useCallback(async () => {
    const answer = await window.desktopZibboAPI?.setQuickAskVisible(true).catch(() => null);
    // Renders the field at once, because the caller focuses it next.
    flushSync(() => setIsOpen(answer?.success === true));
  }, []);

  /** Focuses the field. The host focuses the window first, because a click alone doesn't. */
  async function takeKeyboard() {
    await window.desktopZibboAPI?.focusQuickAsk().catch(() => {});
    const { current } = field;
    if (!current || document.activeElement === current) return;
    current.focus();
    // After the text that was written before the bubble closed.
    current.setSelectionRange(current.value.length, current.value.length);
  }

  async function openToWrite() {
    setIsOpenedToWrite(true);
    await open();
    await takeKeyboard();
  }

  const close = useCallback(() => {
    setIsOpen(false);
    setIsOpenedToWrite(false);
    setHasFocus(false);
    setIsPointerOver(false);
    onClose();
    window.desktopZibboAPI?.setQuickAskVisible(false).catch(() => {});
  }, [onClose]);

  const isLeft = isOpen && !hasFocus && !isPointerOver && !isPointerOnMascot;
  useEffect(() => {
    if (!isLeft) return;
    const timer = setTimeout(close, CLOSE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isLeft, close]);

  const isIgnored = isOpen && !hasFocus && !isPointerOver && isEmpty;
  useEffect(() => {
    if (!isIgnored) return;
    const timer = setTimeout(close, EMPTY_CLOSE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isIgnored, close]);

  useEffect(() => {
    if (!isOpen) return;
    window.addEventListener('blur', close);
    return () => window.removeEventListener('blur', close);
  }, [isOpen, close]);

  return {
    isOpen,
    isInUse: hasFocus || isOpenedToWrite,
    text,
    setText,
    field,
    open,
    openToWrite,
    close,
    /** For the element around the bubble. */
    areaProps: {
      onPointerEnter: () => setIsPointerOver(true),
      onPointerLeave: () => setIsPointerOver(false),
      onPointerDown: () => void takeKeyboard(),
      onMouseDown(event: MouseEvent) {
        // A press beside the field would take the focus from it.
        if (event.target !== field.current) event.preventDefault();
      },
      onFocus: () => setHasFocus(true),
      onBlur: () => setHasFocus(false),
    },
  };
}
