import { createRandomId } from '../foundation/ids';
import type { Message } from '../foundation/records/message';

/** A line between the messages: a change of model, or where a branch began. */
export function systemMarker(
  conversationId: string,
  content: string,
  modelId: string | null,
  createdAt: string,
): Message {
  return newMessage({ conversationId, role: 'system', content, modelId, createdAt });
}

type MessageFacts = Pick<Message, 'conversationId' | 'role' | 'content' | 'createdAt'> & Partial<Message>;

/** A complete message with nothing but the given facts. */
export function newMessage(facts: MessageFacts): Message {
  return {
    id: createRandomId(),
    modelId: null,
    status: 'complete',
    attachments: [],
    pastedBlocks: null,
    connectorReferences: null,
    contentBlocks: null,
    parentId: null,
    meta: null,
    ...facts,
  };
}
