import { useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

const CLOSE_DELAY_MS = 680;
const EMPTY_CLOSE_DELAY_MS = 4200;

/** When the mascot's bubble is there. The text stays when it closes. */
export function useMascotBubble(isPointerOnMascot: boolean) {
  const [isOpen, setIsOpen] = useState(false);
  const [text, setText] = useState('');
  const [isPointerOver, setIsPointerOver] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const isEmpty = text.trim() === '';
  const field = useRef<HTMLTextAreaElement>(null);

  const open = useCallback(async () => {
    const answer = await window.desktopZibboAPI?.setQuickAskVisible(true).catch(() => null);
    // The field has to be there for whoever writes in it next.
    flushSync(() => setIsOpen(answer?.success === true));
  }, []);

  async function openToWrite() {
    await open();
    await takeKeyboard();
    field.current?.focus();
  }

  const close = useCallback(() => {
    setIsOpen(false);
    setHasFocus(false);
    setIsPointerOver(false);
    window.desktopZibboAPI?.setQuickAskVisible(false).catch(() => {});
  }, []);

  const isLeft = isOpen && !hasFocus && !isPointerOver && !isPointerOnMascot;
  useEffect(() => {
    if (!isLeft) return;
    const timer = setTimeout(close, CLOSE_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isLeft, close]);

  const isIgnored = isOpen && !hasFocus && isEmpty;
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
    hasFocus,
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
      onFocus: () => setHasFocus(true),
      onBlur: () => setHasFocus(false),
    },
  };
}

/** A click alone doesn't give it to this window. */
const takeKeyboard = async () => window.desktopZibboAPI?.focusQuickAsk().catch(() => {});
