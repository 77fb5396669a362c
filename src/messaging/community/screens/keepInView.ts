/**
 * Keeps a reply that the reader was just shown in view while others come in above it, until the reader moves on: the page
 * can't know by itself which of all the things on it counts.
 */
export function keepInView(replyId: string): void {
  const find = () => document.querySelector<HTMLElement>(`[data-message-id="${CSS.escape(replyId)}"]`);
  const column = find()?.closest('.qv-community-main');
  if (!column) return;
  const size = new ResizeObserver(() => {
    const reply = find();
    if (reply) reply.scrollIntoView({ block: 'nearest' });
    else size.disconnect();
  });
  size.observe(column);
  const stop = new AbortController();
  for (const action of ['wheel', 'pointerdown', 'keydown']) {
    window.addEventListener(action, () => stop.abort(), { signal: stop.signal, capture: true });
  }
  stop.signal.addEventListener('abort', () => size.disconnect());
}
