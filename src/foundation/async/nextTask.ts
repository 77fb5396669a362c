/**
 * Resolves in a new task, so that the page can handle waiting events first. Uses a message, because the browser delays
 * timers while the window is hidden.
 */
export function nextTask(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
