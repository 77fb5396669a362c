import { ViewPlugin } from '@codemirror/view';

const REST_AFTER_MS = 10_000;

/**
 * Lets the caret stop blinking some time after the last key or click, as desktops do. In a window where nothing else
 * moves, it would make the browser draw twice a second for as long as the window is in view.
 */
export const restingCaret = ViewPlugin.define(
  ({ dom }) => {
    let timer: number | undefined;
    const wake = () => {
      clearTimeout(timer);
      delete dom.dataset.caretRests;
      timer = window.setTimeout(() => {
        dom.dataset.caretRests = '';
      }, REST_AFTER_MS);
    };
    wake();
    return { wake, destroy: () => clearTimeout(timer) };
  },
  {
    eventObservers: {
      keydown() {
        this.wake();
      },
      mousedown() {
        this.wake();
      },
      focus() {
        this.wake();
      },
    },
  },
);
