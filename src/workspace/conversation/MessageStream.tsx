import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { useMemoryStore } from '../../chat/memories/memoryStore';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { nowIso } from '../../foundation/ids';
import type { Message } from '../../foundation/records/message';
import { useWhenNear } from '../../kit/lists/useWhenNear';
import { onMessageWanted } from '../../places/jumpToMessage';
import { copyTexts } from '../../render/markdown/copy/copyAsMarkdown';
import { latestSettledAssistantId } from '../../render/message/latestSettledAssistantId';
import { useSelectAll } from '../../shortcuts/useSelectAll';
import { ConversationMessage } from './ConversationMessage';
import { ReplyEndStatus } from './ReplyEndStatus';
import { ScrollToBottomButton } from './ScrollToBottomButton';
import { useStreamScroll } from './useStreamScroll';
import './MessageStream.css';

/**
 * How many messages are in the first frame, how many are added above them at a time, and how many are rendered even if
 * the user doesn't scroll.
 */
const FIRST_MESSAGES = 12;
const MESSAGES_PER_STEP = 8;
const READY_MESSAGES = 60;
/** Earlier messages are rendered when the user is this close to them. That is several pages of fast scrolling. */
const NEAR_PX = 3000;

interface MessageStreamProps {
  conversationId: string;
  messages: readonly Message[];
  /** The reply that is being written, if any. */
  streamingId: string | null;
}

/**
 * The messages of one conversation. Needs the conversation's id as `key`, because its state belongs to one
 * conversation.
 */
export function MessageStream({ conversationId, messages, streamingId }: MessageStreamProps) {
  const isCompact = useAppSettingsStore((state) => state.compactMode);
  const savedMemoryMessageId = useMemoryStore(({ extractionStateMap }) => {
    const extraction = extractionStateMap[conversationId];
    return extraction?.status === 'idle' && extraction.globalSavedCount > 0 ? extraction.sourceMessageId : null;
  });
  const [openedAt] = useState(nowIso);
  const { waitingCount, isOpening, drawMore, drawAll, leaveOut } = useLastMessagesFirst(messages);
  const { streamRef, isFar, isScrolling, showEnd } = useStreamScroll(messages, streamingId, isOpening);
  useForgetfulStream(streamRef, streamingId === null ? messages.length : null, leaveOut);
  useSelectAll(streamRef, drawAll);
  const settledId = latestSettledAssistantId(messages);

  return (
    <div className="qv-conversation-stream-frame">
      <div className="qv-conversation-top-fade" />
      <div ref={streamRef} className="selectable message-stream scrollbar-autohide" onCopy={copyTexts}>
        <div className={isCompact ? 'qv-conversation-transcript is-compact' : 'qv-conversation-transcript'}>
          {waitingCount > 0 && !isOpening && <EarlierMessages key={waitingCount} onNear={drawMore} />}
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
      <ReplyEndStatus messages={messages} streamingId={streamingId} />
      <ScrollToBottomButton showBottom={isFar} active={isScrolling} onScrollToBottom={showEnd} />
    </div>
  );
}

/**
 * Incremental rendering: a long conversation first shows its end, then as many messages as users usually scroll back.
 * Earlier ones are rendered when the user scrolls near them, or jumps there.
 */
function useLastMessagesFirst(messages: readonly Message[]) {
  const count = messages.length;
  /** How many of the earliest messages are not rendered. Null while there are no messages. */
  const [chosen, setChosen] = useState<number | null>(null);
  const waitingCount = Math.min(count, chosen ?? Math.max(0, count - FIRST_MESSAGES));
  if (chosen === null && count > 0) setChosen(waitingCount);
  const isOpening = waitingCount > 0 && count - waitingCount < READY_MESSAGES;
  const nextCount = Math.max(0, waitingCount - MESSAGES_PER_STEP);

  useEffect(() => {
    if (!isOpening) return;
    const step = requestIdleCallback(() => setChosen(nextCount), { timeout: 100 });
    return () => cancelIdleCallback(step);
  }, [isOpening, nextCount]);

  const drawAsFarAs = useEffectEvent((messageId: string) => {
    const index = messages.findIndex(({ id }) => id === messageId);
    if (index >= 0 && index < waitingCount) flushSync(() => setChosen(Math.max(0, index - MESSAGES_PER_STEP)));
  });
  useEffect(() => onMessageWanted((messageId) => drawAsFarAs(messageId)), []);

  return {
    waitingCount,
    isOpening,
    drawMore: () => setChosen(nextCount),
    drawAll: () => flushSync(() => setChosen(0)),
    /** Removes up to this many of the earliest rendered messages from the page. */
    leaveOut(distantCount: number) {
      const most = count - READY_MESSAGES - waitingCount;
      if (distantCount > 0 && most >= MESSAGES_PER_STEP) setChosen(waitingCount + Math.min(distantCount, most));
    },
  };
}

/**
 * Virtualized: after each turn, the messages far above are removed from the page, so that a day of chat needs no more
 * memory than its last hour. Only while the user is at the end, where nothing can move. `settledCount` is the number of
 * messages, or null during a turn.
 */
function useForgetfulStream(
  streamRef: RefObject<HTMLElement | null>,
  settledCount: number | null,
  leaveOut: (distantCount: number) => void,
) {
  const forget = useEffectEvent(() => {
    const stream = streamRef.current;
    if (!stream || stream.scrollHeight - stream.clientHeight - stream.scrollTop > 1) return;
    if (stream.contains(document.activeElement) || window.getSelection()?.isCollapsed === false) return;
    const farAbove = stream.getBoundingClientRect().top - 2 * NEAR_PX;
    const rows = [...stream.querySelectorAll('.qv-conversation-message')];
    leaveOut(rows.findIndex((row) => row.getBoundingClientRect().bottom > farAbove));
  });
  useEffect(() => {
    if (settledCount === null) return;
    const rest = requestIdleCallback(forget);
    return () => cancelIdleCallback(rest);
  }, [settledCount]);
}

/**
 * Detects when the user scrolls near the first rendered message. Needs a new `key` for each position, to check again.
 */
function EarlierMessages({ onNear }: { onNear: () => void }) {
  return <div ref={useWhenNear(onNear, { ahead: `${NEAR_PX}px 0px 0px`, scroller: '.message-stream' })} />;
}
