import { type MouseEvent, type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react';

/** A press elsewhere closes the picker a moment before the press itself arrives. */
const SAME_PRESS_MS = 250;

/** What the button needs that opens the window of the model picker, and closes it when pressed again. */
export function useModelPickerButton(currentModelId: string) {
  const [isOpen, setIsOpen] = useState(false);
  const closedAt = useRef(Number.NEGATIVE_INFINITY);
  const isClosingPress = useRef(false);

  // The picker has the keyboard as long as it is open.
  const noteClosed = useEffectEvent((timeStamp: number) => {
    if (isOpen) closedAt.current = timeStamp;
    setIsOpen(false);
  });
  useEffect(() => {
    const onFocus = ({ timeStamp }: FocusEvent) => noteClosed(timeStamp);
    window.addEventListener('focus', onFocus);
    return () => window.removeEventListener('focus', onFocus);
  }, []);

  return {
    'aria-haspopup': 'dialog',
    'aria-expanded': isOpen,
    onPointerDown({ timeStamp }: PointerEvent) {
      isClosingPress.current = timeStamp - closedAt.current < SAME_PRESS_MS;
    },
    onClick({ currentTarget }: MouseEvent<HTMLElement>) {
      const hasClosed = isClosingPress.current;
      isClosingPress.current = false;
      if (hasClosed) return;
      const { x, y, bottom, width } = currentTarget.getBoundingClientRect();
      setIsOpen(true);
      window.desktopBridge?.invoke('quick-ask:open-model-dropdown', { x, y, bottom, width }, currentModelId);
    },
  } as const;
}
