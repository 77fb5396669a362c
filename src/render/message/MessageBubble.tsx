import { memo } from 'react';
import { AssistantReply, type AssistantReplyProps } from './AssistantReply';
import { SystemMessageMarker } from './SystemMessageMarker';
import { UserMessageBubble } from './UserMessageBubble';
import './MessageBubble.css';

/**
 * One message of a conversation: a question, a reply, or a line between them. Unchanged messages aren't rendered again.
 */
export const MessageBubble = memo(function MessageBubble(props: AssistantReplyProps) {
  const { message } = props;
  if (message.role === 'system') return <SystemMessageMarker message={message} />;
  return (
    <div className="qv-message" data-message-id={message.id} data-message-role={message.role}>
      {message.role === 'user' ? <UserMessageBubble message={message} /> : <AssistantReply {...props} />}
    </div>
  );
});
