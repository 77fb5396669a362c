import { memo } from 'react';
import { CommitteeTurn } from '../../committee/turn/CommitteeTurn';
import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { Message } from '../../foundation/records/message';
import { ErrorBoundary } from '../../kit/ErrorBoundary';
import { MessageBubble } from '../../render/message/MessageBubble';
import { ReplyErrorNotice } from '../../render/message/ReplyErrorNotice';
import { MemorySavedNotice } from './MemorySavedNotice';
import { MessageRenderErrorFallback } from './MessageRenderErrorFallback';

interface ConversationMessageProps {
  message: Message;
  /** Whether the message was added while the conversation was open. */
  isNew: boolean;
  isActivelyStreaming: boolean;
  isLatestSettledAssistant: boolean;
  /** True for a question that has to be asked again to get a reply. */
  isUnanswered: boolean;
  /** Whether a memory for later conversations was saved from this message. */
  hasSavedMemory: boolean;
}

/** One message of the stream, with the notice below it. If it can't be rendered, the others aren't affected. */
export const ConversationMessage = memo(function ConversationMessage({
  message,
  isNew,
  isActivelyStreaming,
  isLatestSettledAssistant,
  isUnanswered,
  hasSavedMemory,
}: ConversationMessageProps) {
  const committee = findCommitteeBlock(message.contentBlocks);
  return (
    <div className={isNew ? 'qv-conversation-message is-new' : 'qv-conversation-message'} data-msg-role={message.role}>
      <ErrorBoundary
        context={`message:${message.id}`}
        resetKeys={[message.id]}
        fallback={(error, retry) => <MessageRenderErrorFallback error={error} onRetry={retry} />}
      >
        {committee ? (
          <CommitteeTurn message={message} sessionId={committee.sessionId} />
        ) : (
          <MessageBubble
            message={message}
            isActivelyStreaming={isActivelyStreaming}
            isLatestSettledAssistant={isLatestSettledAssistant}
          />
        )}
      </ErrorBoundary>
      {isUnanswered && <ReplyErrorNotice message={message} />}
      {hasSavedMemory && <MemorySavedNotice />}
    </div>
  );
});
