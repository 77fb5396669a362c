import type { Message } from '../../foundation/records/message';
import type { PastedBlock, PastedBlockOrigin } from '../../foundation/records/pastedBlock';

/** Stands between the pasted texts of a message and the typed one. */
export const PASTED_BLOCK_SEPARATOR = '\n\n';
/** From either size on, pasted text becomes a block of its own. */
export const PASTE_BLOCK_MIN_CHARS = 500;
export const PASTE_BLOCK_MIN_LINES = 15;

type Blocks = readonly PastedBlock[] | null | undefined;

interface PastedText {
  block: PastedBlock;
  text: string;
}

/** Whether the blocks lie inside the text, in order, with at least the separator's room between them. */
export function arePastedBlocksValid(text: string, blocks: readonly PastedBlock[]): boolean {
  let previousEnd = -1;
  for (const { start, end } of blocks) {
    if (!Number.isInteger(start) || !Number.isInteger(end)) return false;
    if (start <= previousEnd || start >= end || end > text.length) return false;
    previousEnd = end;
  }
  return blocks.length > 0;
}

/** With unusable blocks the whole content counts as typed. */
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

/** The content without the blocks that are instructions of the app rather than words of the user. */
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
  // Where the style's text can't be found, showing all of it would pass the instructions off as the user's words.
  if (styles.length > 0 && !arePastedBlocksValid(content, hidden)) return { content: '', ...facts };
  return { content: splitPastedBlocks(content, hidden).visibleText.trim(), ...facts };
}

export function trimmedLabel(block: PastedBlock | undefined): string {
  return block?.label?.trim() ?? '';
}

/** What the app puts into a question for the model. Its bubble only names them. */
const ADDED_ORIGINS: readonly PastedBlockOrigin[] = ['skill', 'note-context', 'notebook-source', 'project-file'];

/** What a question says to people, wherever it is shown or handed on: the words and pastes of the user, or else names. */
export function questionText({ content, pastedBlocks }: Pick<Message, 'content' | 'pastedBlocks'>): string {
  const stripped = stripHiddenPastedBlocks(content, pastedBlocks, { additionalHiddenOrigins: ADDED_ORIGINS });
  const text = stripProjectFileElements(stripped.content);
  return text || (pastedBlocks ?? []).map(trimmedLabel).filter(Boolean).join(', ');
}

/** What a user message says to models. */
export function userMessageDisplayText(content: string, blocks: Blocks): string {
  const stripped = stripHiddenPastedBlocks(content, blocks);
  return stripped.content || stripped.labels.join(', ');
}

/** The user's own text, as far as it can tell something about the user. */
export function userTextForMemory(content: string, blocks: Blocks): string {
  const options = { additionalHiddenOrigins: ['project-file'] } as const;
  return stripProjectFileElements(stripHiddenPastedBlocks(content, blocks, options).content);
}

/** An element that is never closed takes the rest of the text with it. */
export function stripProjectFileElements(text: string): string {
  return text.replace(/<project-file\b[^>]*(?:>[\s\S]*?(?:<\/project-file\s*>|$)|$)/gi, '').trim();
}
