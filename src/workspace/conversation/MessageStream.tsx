import { useEffect, useState } from 'react';
import { useMemoryStore } from '../../chat/memoryStore';
import { useAppSettingsStore } from '../../foundation/appSettingsStore';
import { nowIso } from '../../foundation/ids';
import type { Message } from '../../foundation/records/message';
import { latestSettledAssistantId } from '../../render/message/latestSettledAssistantId';
import { ConversationMessage } from './ConversationMessage';
import { ScrollToBottomButton } from './ScrollToBottomButton';
import { useStreamScroll } from './useStreamScroll';
import './MessageStream.css';

/** How many messages the first frame draws, and how many each pause adds above them. */
const FIRST_MESSAGES = 12;
const MESSAGES_PER_STEP = 8;

export interface MessageStreamProps {
  conversationId: string;
  messages: readonly Message[];
  /** The reply that is being written. */
  streamingId: string | null;
}

/** The messages of one conversation. Give it the conversation's id as `key`: another conversation is another stream. */
export function MessageStream({ conversationId, messages, streamingId }: MessageStreamProps) {
  const isCompact = useAppSettingsStore((state) => state.compactMode);
  const savedMemoryMessageId = useMemoryStore(({ extractionStateMap }) => {
    const extraction = extractionStateMap[conversationId];
    return extraction?.status === 'idle' && extraction.globalSavedCount > 0 ? extraction.sourceMessageId : null;
  });
  const [openedAt] = useState(nowIso);
  const { waitingCount, isOpening } = useLastMessagesFirst(messages.length);
  const { streamRef, isFar, isScrolling, showEnd } = useStreamScroll(messages, streamingId, isOpening);
  const settledId = latestSettledAssistantId(messages);

  return (
    <div className="qv-conversation-stream-frame">
      <div className="qv-conversation-top-fade" />
      <div ref={streamRef} className="selectable message-stream scrollbar-autohide">
        <div className={isCompact ? 'qv-conversation-transcript is-compact' : 'qv-conversation-transcript'}>
          {messages.slice(waitingCount).map((message) => (
            <ConversationMessage
              key={message.id}
              message={message}
              isNew={message.createdAt > openedAt}
              isActivelyStreaming={message.id === streamingId}
              isLatestSettledAssistant={message.id === settledId}
              hasSavedMemory={message.id === savedMemoryMessageId}
            />
          ))}
        </div>
      </div>
      <ScrollToBottomButton showBottom={isFar} active={isScrolling} onScrollToBottom={showEnd} />
    </div>
  );
}

/** A long conversation shows its end at once. Its earlier messages follow a few at a time, out of sight above. */
function useLastMessagesFirst(count: number): { waitingCount: number; isOpening: boolean } {
  const [drawnCount, setDrawnCount] = useState(FIRST_MESSAGES);
  const isOpening = drawnCount < Infinity;
  useEffect(() => {
    if (!isOpening || count === 0) return;
    const step = requestIdleCallback(
      () => setDrawnCount(drawnCount >= count ? Infinity : drawnCount + MESSAGES_PER_STEP),
      { timeout: 100 },
    );
    return () => cancelIdleCallback(step);
  }, [isOpening, count, drawnCount]);
  return { waitingCount: Math.max(0, count - drawnCount), isOpening };
}
