import type { Message } from '../records/message';

/**
 * What a reply says, as it is read on screen. Texts before and after a step, such as a search, are paragraphs of their own
 * there, while the reply's content runs them together.
 */
export function replyText({ content, contentBlocks }: Pick<Message, 'content' | 'contentBlocks'>): string {
  const texts = (contentBlocks ?? []).flatMap((block) => (block.type === 'text' ? block.text.trim() || [] : []));
  return texts.length > 1 ? texts.join('\n\n') : content;
}
