import { memo } from 'react';
import type { Message } from '../../foundation/records/message';
import { AssistantReply } from './AssistantReply';
import { SystemMessageMarker } from './SystemMessageMarker';
import { UserMessageBubble } from './UserMessageBubble';
import './MessageBubble.css';

export interface MessageBubbleProps {
  message: Message;
  /** True for the one reply that the selected conversation's running stream writes. */
  isActivelyStreaming?: boolean;
  /** True for the message that `latestSettledAssistantId` names. */
  isLatestSettledAssistant?: boolean;
}

/** One message of the stream: a question, a reply, or a line between them. Unchanged messages are not drawn again. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const { message } = props;
  if (message.role === 'system') return <SystemMessageMarker message={message} />;
  return (
    <div className="qv-message" data-message-id={message.id} data-message-role={message.role}>
      {message.role === 'user' ? <UserMessageBubble message={message} /> : <AssistantReply {...props} />}
    </div>
  );
});
