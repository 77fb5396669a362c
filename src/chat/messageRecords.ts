import { cloudNow } from '../foundation/api/cloudClock';
import { createRandomId } from '../foundation/ids';
import { sanitizeConnectorReferences } from '../foundation/messageParts/connectorReferences';
import type { Message } from '../foundation/records/message';

/**
 * Now, in milliseconds, or just after the last message. Lists sort by time: what is said must follow what stands before
 * it, even when that came from a clock ahead of ours.
 */
export function timeAfter(messages: readonly Message[] = [], gapMs = 1): number {
  const lastTime = Date.parse(messages.at(-1)?.createdAt ?? '') || 0;
  return Math.max(cloudNow(), lastTime + gapMs);
}

/** A line between the messages: a change of model, or where a branch began. */
export function systemMarker(
  conversationId: string,
  content: string,
  modelId: string | null,
  createdAt: string,
): Message {
  return newMessage({ conversationId, role: 'system', content, modelId, createdAt });
}

type Question = Pick<Message, 'conversationId' | 'content' | 'attachments' | 'pastedBlocks' | 'createdAt'>;

/** What the user says. Of the references only those are kept that match the text. */
export function newQuestion(facts: Question, references: unknown): Message {
  const valid = sanitizeConnectorReferences(facts.content, references);
  return newMessage({ ...facts, role: 'user', connectorReferences: valid.length > 0 ? valid : null });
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
