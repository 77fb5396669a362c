import type { Attachment } from '../../foundation/records/attachment';
import type { Conversation } from '../../foundation/records/conversation';
import type { Message } from '../../foundation/records/message';
import type { ModelDescriptor } from '../../foundation/records/model';
import { isReadablePdf } from '../context/buildMultimodalContent';
import { defaultConversationTitle, placeholderTitle, titleSources } from '../context/titles';

export interface TitlePlan {
  /** What the title is made from; empty when nothing will be asked for one. */
  text: string;
  placeholder: string;
  /** The placeholder shows from the start, because no better title is on its way or it will take long. */
  showsAtOnce: boolean;
  pdfNames: string[];
}

/** How a conversation gets its title from its first message; null for one that keeps the title it has. */
export function planTitle(
  conversation: Conversation,
  earlierMessages: readonly Message[],
  userMessage: Message,
  model: ModelDescriptor,
): TitlePlan | null {
  const isUntitled = conversation.title === defaultConversationTitle();
  if (!isFirstQuestion(conversation, earlierMessages) || !isUntitled) return null;

  const pdfNames = pdfFileNames(userMessage.attachments);
  const { titleSource } = titleSources(userMessage.content, userMessage.pastedBlocks);
  const text = titleSource || pdfNames.map((name) => name.replace(/\.pdf$/i, '')).join(', ');
  return {
    // What is said in an ephemeral conversation goes to nobody but the model that answers it.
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
