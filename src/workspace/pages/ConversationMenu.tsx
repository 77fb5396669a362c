import type { Conversation } from '../../foundation/records/conversation';

export interface ConversationMenuProps {
  conversation: Conversation;
  /** The host closes its popover. */
  onClose: () => void;
  /** The host closes its popover and opens `DeleteConversationDialog`. */
  onRequestDelete: () => void;
}

/** What can be done to a conversation: the rows for the host's `PopoverMenu`. */
export function ConversationMenu(_props: ConversationMenuProps): React.ReactNode {
  throw new Error('ConversationMenu is not built yet');
}
