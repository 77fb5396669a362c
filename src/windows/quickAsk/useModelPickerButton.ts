import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';

/** A press elsewhere closes the picker, perhaps a moment before the press itself arrives. */
const SAME_PRESS_MS = 250;

/** What the button needs that opens the window of the model picker. A second press closes it, and says so. */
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
