import type { Message } from '../../foundation/records/message';
import type { PastedBlock, PastedBlockOrigin } from '../../foundation/records/pastedBlock';

/** Separates the pasted and typed texts of a message. */
export const PASTED_BLOCK_SEPARATOR = '\n\n';
/** Pasted text that reaches either limit becomes a block of its own. */
export const PASTE_BLOCK_MIN_CHARS = 500;
export const PASTE_BLOCK_MIN_LINES = 15;

type Blocks = readonly PastedBlock[] | null | undefined;

interface PastedText {
  block: PastedBlock;
  text: string;
}

/** Whether the blocks are inside the text, in order and without touching each other. */
export function arePastedBlocksValid(text: string, blocks: readonly PastedBlock[]): boolean {
  let previousEnd = -1;
  for (const { start, end } of blocks) {
    if (!Number.isInteger(start) || !Number.isInteger(end)) return false;
    if (start <= previousEnd || start >= end || end > text.length) return false;
    previousEnd = end;
  }
  return blocks.length > 0;
}

/** Separates pasted text from typed text. If the blocks are invalid, the whole content counts as typed. */
export function splitPastedBlocks(content: string, blocks: Blocks): { pastes: PastedText[]; visibleText: string } {
  if (!blocks || !arePastedBlocksValid(content, blocks)) return { pastes: [], visibleText: content };
  const typedPieces = [...blocks, null].map((block, index) =>
    content.slice(blocks[index - 1]?.end ?? 0, block?.start ?? content.length).trim(),
  );
  return {
    pastes: blocks.map((block) => ({ block, text: content.slice(block.start, block.end) })),
    visibleText: typedPieces.filter(Boolean).join(PASTED_BLOCK_SEPARATOR),
  };
}

interface StrippedContent {
  content: string;
  /** The names of the image styles. */
  labels: string[];
  hadImageStyle: boolean;
}

/** Removes the blocks that contain instructions of the app instead of the user's words. */
export function stripHiddenPastedBlocks(
  content: string,
  blocks: Blocks,
  { additionalHiddenOrigins = [] }: { additionalHiddenOrigins?: readonly PastedBlockOrigin[] } = {},
): StrippedContent {
  const hiddenOrigins: readonly (PastedBlockOrigin | undefined)[] = ['image-style', ...additionalHiddenOrigins];
  const hidden = (blocks ?? []).filter((block) => hiddenOrigins.includes(block.origin));
  const styles = hidden.filter((block) => block.origin === 'image-style');
  const facts = { labels: styles.map(trimmedLabel).filter(Boolean), hadImageStyle: styles.length > 0 };

  if (hidden.length === 0) return { content, ...facts };
  // If the position of the style's text is invalid, showing the content would present the instructions as the user's
  // words.
  if (styles.length > 0 && !arePastedBlocksValid(content, hidden)) return { content: '', ...facts };
  return { content: splitPastedBlocks(content, hidden).visibleText.trim(), ...facts };
}

export function trimmedLabel(block: PastedBlock | undefined): string {
  return block?.label?.trim() ?? '';
}

/** Blocks that the app adds to a question for the model. The message on screen shows only their names. */
const ADDED_ORIGINS: readonly PastedBlockOrigin[] = ['skill', 'note-context', 'notebook-source', 'project-file'];

/** Returns a question as people read it: the user's typed and pasted text, or else the names of its blocks. */
export function questionText({ content, pastedBlocks }: Pick<Message, 'content' | 'pastedBlocks'>): string {
  const stripped = stripHiddenPastedBlocks(content, pastedBlocks, { additionalHiddenOrigins: ADDED_ORIGINS });
  const text = stripProjectFileElements(stripped.content);
  return text || (pastedBlocks ?? []).map(trimmedLabel).filter(Boolean).join(', ');
}

/** Returns a user message as models read it. */
export function userMessageDisplayText(content: string, blocks: Blocks): string {
  const stripped = stripHiddenPastedBlocks(content, blocks);
  return stripped.content || stripped.labels.join(', ');
}

/** Returns the part of a user message that may say something about the user. */
export function userTextForMemory(content: string, blocks: Blocks): string {
  const options = { additionalHiddenOrigins: ['project-file'] } as const;
  return stripProjectFileElements(stripHiddenPastedBlocks(content, blocks, options).content);
}

/** Removes project file elements. An unclosed one is removed with all the text after it. */
export function stripProjectFileElements(text: string): string {
  return text.replace(/<project-file\b[^>]*(?:>[\s\S]*?(?:<\/project-file\s*>|$)|$)/gi, '').trim();
}
