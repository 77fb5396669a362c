/*
 * Turns mouse events on model rows into requests to the host, which shows the text in another
 * window. The handlers of all rows share one timer, so at most one description is waiting to be
 * shown.
 */
import { type MouseEvent, useEffect, useRef } from 'react';
import type { ModelDescriptor } from '../../foundation/records/model';
import { getModelDescription } from '../../render/message/modelCard/modelDescription';

const SHOW_DELAY_MS = 150;

export interface ModelRowHover {
  onMouseEnter(event: MouseEvent<Element>): void;
  onMouseLeave(): void;
}

/** Shows the description of the model under the pointer in the tooltip window beside this one. */
export function useModelTooltip(): { hoverOf: (model: ModelDescriptor) => ModelRowHover; hideTooltip: () => void } {
  const timer = useRef<number | undefined>(undefined);
  const bridge = window.desktopBridge;
  // Without this, a tooltip could still be requested after the picker is gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    hoverOf: ({ id }) => ({
      onMouseEnter({ currentTarget }) {
        const { top, height } = currentTarget.getBoundingClientRect();
        clearTimeout(timer.current);
        timer.current = window.setTimeout(() => {
          const description = getModelDescription(id);
          if (!description) return;
          // The right edge of this window and the middle of the row, on the screen: `screenX` 100
          // with a width of 240 gives 340.
          const place = { screenX: window.screenX + window.innerWidth, screenY: window.screenY + top + height / 2 };
          bridge?.invoke('model-tooltip:show', { description, ...place });
        }, SHOW_DELAY_MS);
      },
      onMouseLeave() {
        clearTimeout(timer.current);
        bridge?.invoke('model-tooltip:start-hide');
      },
    }),
    hideTooltip() {
      clearTimeout(timer.current);
      bridge?.invoke('model-tooltip:hide');
    },
  };
}
