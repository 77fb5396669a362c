/** Returns the scrolling element of the open conversation. */
export function findStreamContainer(): HTMLElement | null {
  return document.querySelector('.qv-web-main .message-stream');
}
