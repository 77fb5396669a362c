import { jumpToMessage } from '../../../../places/jumpToMessage';

/**
 * Scrolls to a reply and keeps it in view while others load above it, until the user scrolls, clicks or types. The
 * browser can't know which of the elements matters.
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
