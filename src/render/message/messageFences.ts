import type { Message } from '../../foundation/records/message';
import { type FenceOccurrence, parseCodeFences } from '../markdown/codeFences';

type Reply = Pick<Message, 'content' | 'contentBlocks'>;

/**
 * The code fences of a reply, numbered as its cards and code blocks are. Each text block is read on its own: a fence
 * that a search or a tool call interrupted ends there, and does not take in the text after it.
 */
export function messageFences(message: Reply): FenceOccurrence[] {
  return messageTexts(message)
    .flatMap(parseCodeFences)
    .map((fence, fenceIndex) => ({ ...fence, fenceIndex }));
}

/** The texts that are drawn one after the other. */
export function messageTexts({ content, contentBlocks }: Reply): string[] {
  if (!contentBlocks?.length) return [content];
  return contentBlocks.flatMap((block) => (block.type === 'text' ? [block.text] : []));
}
