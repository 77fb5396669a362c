/*
 * Shows the composer and measures how long a typed character takes to reach the screen.
 * `watchKeys` begins a new list, the key listener adds to it, and `keyTimes` returns it.
 */
import { createRoot } from 'react-dom/client';
import { ChatComposer } from '../../src/composer/ChatComposer';
import '../../src/theme/global.css';

createRoot(document.body.appendChild(document.createElement('div'))).render(<ChatComposer />);

let times: number[] = [];

declare global {
  interface Window {
    watchKeys(): void;
    keyTimes(): number[];
  }
}

window.watchKeys = () => {
  times = [];
};
window.keyTimes = () => times;

window.addEventListener(
  'keydown',
  (event) => {
    // Named keys such as Enter or Shift have longer names and aren't timed.
    if (event.key.length !== 1) return;
    requestAnimationFrame(() => {
      // A task that was posted in a frame runs after the frame has been painted.
      const { port1, port2 } = new MessageChannel();
      // `timeStamp` and `performance.now()` share one time origin, so the difference includes the
      // wait before the listener ran.
      port1.onmessage = () => times.push(performance.now() - event.timeStamp);
      port2.postMessage(null);
    });
  },
  true,
);
