import { createThrottle } from '../../foundation/async/createThrottle';
import type { Message } from '../../foundation/records/message';
import type { ActiveStream } from '../chatState';
import type { GetChat, SetChat } from '../chatStoreTypes';
import { replaceMessage } from '../replaceMessage';
import { findStreamingReply, isCurrentStream } from './activeStreams';

/** Each write re-renders the growing reply, so many small events share one. */
const WRITE_INTERVAL_MS = 32;

interface MessageUpdater {
  /** Changes the latest version of the reply. The change is written to the store with the next write. */
  updateMsg(change: (reply: Message) => Message): void;
  /** Writes waiting changes now. */
  flush(): void;
  /** Drops waiting changes. */
  cancel(): void;
}

/** Throttled: writes a streaming reply to the store, as long as its stream is the conversation's current one. */
export function createMessageUpdater(
  set: SetChat,
  get: GetChat,
  conversationId: string,
  stream: ActiveStream,
): MessageUpdater {
  let waiting: Message | undefined;
  const throttle = createThrottle(write, WRITE_INTERVAL_MS);

  const isCurrent = () => isCurrentStream(get(), conversationId, stream);

  function cancel(): void {
    throttle.cancel();
    waiting = undefined;
  }

  function write(): void {
    const reply = waiting;
    waiting = undefined;
    if (reply && isCurrent()) set((state) => replaceMessage(state, reply));
  }

  return {
    updateMsg(change) {
      const latest = isCurrent() ? (waiting ?? findStreamingReply(get(), conversationId)) : undefined;
      if (!latest) return;
      waiting = change(latest);
      throttle.soon();
    },
    flush() {
      if (waiting) throttle.now();
    },
    cancel,
  };
}
