import type { Message } from '../records/message';

/**
 * Returns the text of a reply as it is read on screen. Texts before and after a step, such as a search, are separate
 * paragraphs there, while `content` joins them without a break.
 */
export function replyText({ content, contentBlocks }: Pick<Message, 'content' | 'contentBlocks'>): string {
  const texts = (contentBlocks ?? []).flatMap((block) => (block.type === 'text' ? block.text.trim() || [] : []));
  return texts.length > 1 ? texts.join('\n\n') : content;
}
