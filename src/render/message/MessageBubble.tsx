import type { ReactNode } from 'react';
import type { Message } from '../../foundation/records/message';

export interface MessageBubbleProps {
  message: Message;
  /** True for the one reply that the selected conversation's running stream writes. */
  isActivelyStreaming?: boolean;
  /** True for the message that `latestSettledAssistantId` names. */
  isLatestSettledAssistant?: boolean;
}

/** One message of the stream: a question, a reply, or a line between them. */
export function MessageBubble(_props: MessageBubbleProps): ReactNode {
  throw new Error('MessageBubble is not built yet');
}
