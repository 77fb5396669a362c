import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { CommitteeBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import { userMessageDisplayText } from './pastedBlocks';
import { shorten } from './shorten';

const COMMITTEE_ANSWER_MAX_CHARS = 1500;

/** What a stored message says to a model that reads the conversation; null when it says nothing. */
export function messageTextForModel(message: Message): string | null {
  const { role, content, pastedBlocks, contentBlocks } = message;
  const text = (role === 'user' ? userMessageDisplayText(content, pastedBlocks) : content).trim();
  if (text) return text;
  const committee = role === 'assistant' ? findCommitteeBlock(contentBlocks) : undefined;
  return committee ? committeeFallbackText(committee) : null;
}

/** Stands in for files that came without a word, where a model reads the conversation without them. Empty without any. */
export function attachmentNames({ attachments }: Pick<Message, 'attachments'>): string {
  return attachments.length > 0 ? `[Attached: ${attachments.map(({ fileName }) => fileName).join(', ')}]` : '';
}

/** Whether the message has ended well enough to be read as part of the conversation. */
export function hasUsableText({ status }: Message): boolean {
  return status === 'complete' || status === 'stopped';
}

/** Stands in for a committee turn that has no merged reply. */
export function committeeFallbackText({ responses }: CommitteeBlock): string | null {
  const answers = responses
    .filter((it) => it.status === 'complete' && it.content.trim())
    .map((it) => `${it.modelDisplayName} answered:\n${shorten(it.content.trim(), COMMITTEE_ANSWER_MAX_CHARS)}`);
  if (answers.length === 0) return null;
  const heading = `[${answers.length} AI models answered this question side by side; no single merged reply was produced.]`;
  return `${heading}\n\n${answers.join('\n\n---\n\n')}`;
}
