import { jumpToMessage } from '../../../../places/jumpToMessage';

/**
 * Brings a reply into view and keeps it there while others come in above it, until the reader moves on: the page can't know
 * by itself which of all the things on it counts.
 */
export function showReply(replyId: string): void {
  const find = () => document.querySelector(`[data-message-id="${CSS.escape(replyId)}"]`);
  jumpToMessage(replyId, { scrollMarginTop: '120px' });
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
