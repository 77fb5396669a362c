import { isUsable } from '../conversationList';
import { agentPeer } from '../imPeers';
import { removedConversationSet } from '../imRuntime';
import type { ImOutgoingItem, ImState } from '../imState';
import { withMessageWindow } from '../messageWindows';

/** Whether a message may be sent to the conversation now. */
export function admits(state: ImState, id: string): boolean {
  const { conversations, ownerId, session } = state;
  const conversation = conversations[id];
  if (!session || !ownerId || !conversation || removedConversationSet.has(id)) return false;
  const isOpen = conversation.capabilities.includes('message.send') && isUsable(conversation);
  return isOpen && agentPeer().allowsSend(ownerId, conversation);
}

export function appendOutgoing(state: ImState, item: ImOutgoingItem): Partial<ImState> {
  return withMessageWindow(state, item.conversationId, ({ items, status }) => ({
    items: [...items, item],
    status: status === 'idle' ? 'ready' : status,
  }));
}
