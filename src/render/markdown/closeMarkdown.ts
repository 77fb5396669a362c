import { closeInlineMarkdown } from './renderInlineMarkdown';
import { prepareMarkdownSource } from './syntax/markdownSource';
import { readBlocks } from './syntax/readBlocks';

/**
 * Closes an open code block, so that other text can follow: otherwise the block would contain it, too. Open emphasis is
 * closed only in a text that was cut off. In any other text, a single mark is intended.
 */
export function closeMarkdown(text: string, isCutOff = false): string {
  const source = prepareMarkdownSource(text, false).trimEnd();
  const { growing } = readBlocks(source);
  const lineStart = source.lastIndexOf('\n') + 1;
  if (growing?.type !== 'fence' || growing.closed) {
    return isCutOff ? source.slice(0, lineStart) + closeInlineMarkdown(source.slice(lineStart)) : text;
  }
  const opening = source.split('\n')[growing.startLine] ?? '';
  const [, before = '', fence = ''] = /^(.*?)(`{3,}|~{3,})/.exec(opening) ?? [];
  // In a list, the closing fence has the same indentation as the opening one.
  return `${source}\n${before.replace(/[^\s>]/g, ' ')}${fence}`;
}
