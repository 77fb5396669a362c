import { questionText } from '../../chat/context/pastedBlocks';
import { failureReason } from '../../chat/turn/turnErrorText';
import { isCutOff } from '../../foundation/messageParts/isCutOff';
import { replyText } from '../../foundation/messageParts/replyText';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import { closeMarkdown } from '../../render/markdown/closeMarkdown';
import { exportModelLabel } from './exportModelLabel';

export const UNTITLED_CONVERSATION = 'Conversation';

type ExportedMessage = Pick<
  Message,
  'role' | 'status' | 'meta' | 'content' | 'contentBlocks' | 'pastedBlocks' | 'modelId' | 'attachments'
>;

/** Returns the questions and replies of a conversation as Markdown, without the steps that led to a reply. */
export function conversationToMarkdown(
  { title }: Pick<Conversation, 'title'>,
  messages: readonly ExportedMessage[],
): string {
  const paragraphs = [`# ${title || UNTITLED_CONVERSATION}`];
  for (const message of messages.filter(isExported)) {
    const text = exportedText(message);
    paragraphs.push(`## ${exportedAuthor(message)}`);
    if (text) paragraphs.push(closeMarkdown(text, isCutOff(message)));
    paragraphs.push(...message.attachments.map(({ fileName }) => `> 📎 ${fileName}`));
  }
  return paragraphs.map((paragraph) => `${paragraph}\n`).join('\n');
}

/** Leaves out replies that are only an error message. One that broke off is exported as far as it got. */
export function isExported(message: ExportedMessage): boolean {
  const hasContent = exportedText(message) !== '' || message.attachments.length > 0;
  return message.role !== 'system' && hasContent && failureReason(message) === null;
}

/**
 * Returns a message's text, without the instructions that the app adds to a question, such as those of an image style.
 */
export function exportedText(message: ExportedMessage): string {
  return (message.role === 'user' ? questionText(message) : replyText(message)).trim();
}

export function exportedAuthor({ role, modelId }: ExportedMessage): string {
  return role === 'user' ? 'You' : exportModelLabel(modelId);
}
