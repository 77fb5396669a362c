import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';

/** Pressing the button closes an open picker first, up to this long before the press arrives here. */
const SAME_PRESS_MS = 250;

/**
 * Returns the props of the button that opens the model picker's window. A second press closes it and calls `onClosed`.
 */
export function useModelPickerButton(currentModelId: string, onClosed: () => void) {
  const [isOpen, setIsOpen] = useState(false);
  const closedAt = useRef(Number.NEGATIVE_INFINITY);
  const isClosingPress = useRef(false);

  async function open(button: HTMLElement) {
    const { x, y, bottom, width } = button.getBoundingClientRect();
    setIsOpen(true);
    await window.desktopBridge?.invoke('quick-ask:open-model-dropdown', { x, y, bottom, width }, currentModelId);
    closedAt.current = performance.now();
    setIsOpen(false);
  }

  return {
    'aria-haspopup': 'dialog',
    'aria-expanded': isOpen,
    onPointerDown({ timeStamp }: PointerEvent) {
      isClosingPress.current = isOpen || timeStamp - closedAt.current < SAME_PRESS_MS;
    },
    onClick({ currentTarget }: MouseEvent<HTMLElement>) {
      if (isClosingPress.current) {
        setIsOpen(false);
        onClosed();
      } else void open(currentTarget);
      isClosingPress.current = false;
    },
  } as const;
}
