import type { Attachment } from '../../foundation/records/attachment';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import { isReadablePdf } from '../context/buildMultimodalContent';
import { isDefaultTitle, placeholderTitle, titleSources } from '../context/titles';

export interface TitlePlan {
  /** The text from which the title is generated, or an empty string if the placeholder is final. */
  text: string;
  placeholder: string;
  /** Shows the placeholder from the start, because no better title will follow, or only after a long time. */
  showsAtOnce: boolean;
  pdfNames: string[];
}

/** Returns how a conversation gets its title from its first message, or null if it keeps its current title. */
export function planTitle(
  conversation: Conversation,
  earlierMessages: readonly Message[],
  userMessage: Message,
  model: ModelDescriptor,
): TitlePlan | null {
  if (!isFirstQuestion(conversation, earlierMessages) || !isDefaultTitle(conversation.title)) return null;

  const pdfNames = pdfFileNames(userMessage.attachments);
  const { titleSource } = titleSources(userMessage.content, userMessage.pastedBlocks);
  const text = titleSource || pdfNames.map((name) => name.replace(/\.pdf$/i, '')).join(', ');
  return {
    // The text of an ephemeral conversation is sent only to the model that answers it.
    text: conversation.ephemeral ? '' : text,
    placeholder: placeholderTitle(text),
    showsAtOnce: conversation.ephemeral || !userMessage.content.trim() || model.modelKind === 'image',
    pdfNames,
  };
}

export function isFirstQuestion({ messageCount }: Conversation, earlierMessages: readonly Message[]): boolean {
  return messageCount === 0 && !earlierMessages.some((it) => it.role === 'user');
}

function pdfFileNames(attachments: readonly Attachment[]): string[] {
  return attachments
    .filter(isReadablePdf)
    .map((it) => it.fileName.trim())
    .filter(Boolean);
}
