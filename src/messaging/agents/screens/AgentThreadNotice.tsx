import type { ImConversation } from '../../wire/conversations';

/** What an Agent may see and use, before the user lets it answer. */
export function AgentThreadNotice(_props: { conversation: ImConversation }) {
  return null;
}
