import { findCommitteeBlock } from '../../foundation/messageParts/contentBlocks';
import type { CommitteeBlock } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import { withoutCopiedHeader } from './copiedHeader';
import { userMessageDisplayText } from './pastedBlocks';
import { shorten } from './shorten';

const COMMITTEE_ANSWER_MAX_CHARS = 1500;

/** Returns the text of a stored message for a model that reads the conversation, or null if it has none. */
export function messageTextForModel(message: Message): string | null {
  const { role, content, pastedBlocks, contentBlocks } = message;
  const text = (role === 'user' ? userMessageDisplayText(content, pastedBlocks) : withoutCopiedHeader(content)).trim();
  if (text) return text;
  const committee = role === 'assistant' ? findCommitteeBlock(contentBlocks) : undefined;
  return committee ? committeeFallbackText(committee) : null;
}

/** Returns the names of the files, as a text for models that don't get the files. Empty if there are none. */
export function attachmentNames({ attachments }: Pick<Message, 'attachments'>): string {
  return attachments.length > 0 ? `[Attached: ${attachments.map(({ fileName }) => fileName).join(', ')}]` : '';
}

/** Whether the message has ended without an error, so that models may read it. */
export function hasUsableText({ status }: Message): boolean {
  return status === 'complete' || status === 'stopped';
}

/** Returns the answers of a committee turn that has no merged reply, or null if there are none. */
export function committeeFallbackText({ responses }: CommitteeBlock): string | null {
  const answers = responses
    .filter((it) => it.status === 'complete' && it.content.trim())
    .map((it) => `${it.modelDisplayName} answered:\n${shorten(it.content.trim(), COMMITTEE_ANSWER_MAX_CHARS)}`);
  if (answers.length === 0) return null;
  const heading = `[${answers.length} AI models answered this question side by side; no single merged reply was produced.]`;
  return `${heading}\n\n${answers.join('\n\n---\n\n')}`;
}
