import { PASTED_BLOCK_SEPARATOR } from '../chat/context/pastedBlocks';
import type { ConnectorReference } from '../foundation/records/connectorReference';
import type { ComposerBlock, PastedBlock } from '../foundation/records/pastedBlock';
import type { SelectedImageStyle } from '../render/imageStyles/imageStyle';
import { buildImageStylePromptBlock } from './context/buildImageStylePromptBlock';

interface MessageParts {
  /** What the user typed. `references` are the apps mentioned in it. */
  text: string;
  references?: readonly ConnectorReference[];
  blocks: readonly ComposerBlock[];
  style?: SelectedImageStyle | null;
  hasImage?: boolean;
}

interface ComposedMessage {
  text: string;
  pastedBlocks: PastedBlock[];
  connectorReferences: ConnectorReference[];
}

/** Joins all parts into the text of one message. Returns it with the position of each block and reference. */
export function composeMessage({ text, references = [], blocks, style, hasImage }: MessageParts): ComposedMessage {
  const pieces: string[] = [];
  const pastedBlocks: PastedBlock[] = [];
  let length = 0;
  const append = (piece: string): number => {
    const start = pieces.length > 0 ? length + PASTED_BLOCK_SEPARATOR.length : 0;
    pieces.push(piece);
    length = start + piece.length;
    return start;
  };

  if (style) {
    const prompt = buildImageStylePromptBlock(style, hasImage);
    append(prompt.text);
    pastedBlocks.push(prompt.block);
  }
  for (const { text: blockText, ...facts } of blocks) {
    const start = append(blockText);
    pastedBlocks.push({ ...facts, start, end: start + blockText.length });
  }

  const typed = text.trim();
  const typedFrom = text.length - text.trimStart().length;
  const typedTo = text.trimEnd().length;
  const shift = typed ? append(typed) - typedFrom : 0;
  return {
    text: pieces.join(PASTED_BLOCK_SEPARATOR),
    pastedBlocks,
    connectorReferences: references
      .filter(({ start, end }) => start >= typedFrom && end <= typedTo)
      .map((reference) => ({ ...reference, start: reference.start + shift, end: reference.end + shift })),
  };
}
