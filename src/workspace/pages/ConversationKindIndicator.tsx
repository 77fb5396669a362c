import type { Conversation } from '../../foundation/records/conversation';

export interface ConversationKindIndicatorProps {
  kind: Conversation['kind'];
  variant?: 'header' | 'list' | 'sidebar';
}

/** Tells a chat from a task that was worked on. */
export function ConversationKindIndicator(_props: ConversationKindIndicatorProps): React.ReactNode {
  throw new Error('ConversationKindIndicator is not built yet');
}
