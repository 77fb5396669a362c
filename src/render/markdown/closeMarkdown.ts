import { closeInlineMarkdown } from './renderInlineMarkdown';
import { prepareMarkdownSource } from './syntax/markdownSource';
import { readBlocks } from './syntax/readBlocks';

/** A text that ended in the middle, with the marks that it lacks, so that it can stand among others. */
export function closeMarkdown(text: string): string {
  const closed = closeCodeBlock(text);
  if (closed !== text) return closed;
  const end = text.trimEnd();
  const lineStart = end.lastIndexOf('\n') + 1;
  return end.slice(0, lineStart) + closeInlineMarkdown(end.slice(lineStart));
}

/** Code without an end would swallow whatever is written below the text. */
export function closeCodeBlock(text: string): string {
  const source = prepareMarkdownSource(text, false).trimEnd();
  const { growing } = readBlocks(source);
  if (growing?.type !== 'fence' || growing.closed) return text;
  const opening = source.split('\n')[growing.startLine] ?? '';
  const [, before = '', fence = ''] = /^(.*?)(`{3,}|~{3,})/.exec(opening) ?? [];
  // Within a list, the end is indented as far as the beginning.
  return `${source}\n${before.replace(/[^\s>]/g, ' ')}${fence}`;
}
