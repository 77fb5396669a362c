import { type MouseEvent, type PointerEvent, useRef } from 'react';

/** In pixels. The pointer may move a little during a click. */
const DRAG_THRESHOLD = 5;

/** Returns pointer handlers that drag the mascot's window, or call `onClick` after a press without a drag. */
export function useMascotDrag(onClick: () => void) {
  const press = useRef<{ x: number; y: number; isDrag: boolean }>(null);
  const bridge = window.desktopZibboAPI;

  function onRelease(isClick: boolean) {
    const { isDrag } = press.current ?? {};
    press.current = null;
    if (isDrag) bridge?.endDrag();
    else if (isDrag === false && isClick) onClick();
  }

  return {
    onMouseDown(event: MouseEvent) {
      event.preventDefault(); // keeps the focus in the field of the bubble
    },
    onPointerDown(event: PointerEvent) {
      if (event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      press.current = { x: event.screenX, y: event.screenY, isDrag: false };
    },
    onPointerMove({ screenX: x, screenY: y }: PointerEvent) {
      const start = press.current;
      if (!start) return;
      if (!start.isDrag) {
        if (Math.hypot(x - start.x, y - start.y) < DRAG_THRESHOLD) return;
        start.isDrag = true;
        bridge?.beginDrag({ x: start.x, y: start.y });
      }
      bridge?.dragTo({ x, y });
    },
    onPointerUp: () => onRelease(true),
    onPointerCancel: () => onRelease(false),
  };
}
