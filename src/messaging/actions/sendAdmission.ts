import { isUsable } from '../conversationList';
import { agentPeer } from '../imPeers';
import { removedConversationSet } from '../imRuntime';
import type { ImOutgoingItem, ImState } from '../imState';
import { findOutgoing, withMessageWindow } from '../messageWindows';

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

/** Whether the last attempt never got a response. Later messages of the conversation must not overtake this one. */
export function isHeldUp({ messageWindows }: ImState, id: string, localId: string): boolean {
  return findOutgoing(messageWindows[id], localId)?.errorCode === 'NETWORK_ERROR';
}
