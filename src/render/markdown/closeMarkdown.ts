import { closeInlineMarkdown } from './renderInlineMarkdown';
import { prepareMarkdownSource } from './syntax/markdownSource';
import { readBlocks } from './syntax/readBlocks';

/**
 * A text with the marks that it lacks, so that it can stand among others: code without an end would swallow whatever is
 * written below it. What was emphasized is only closed where the text ended in the middle; in any other, a lone mark is
 * meant.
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
  // Within a list, the end is indented as far as the beginning.
  return `${source}\n${before.replace(/[^\s>]/g, ' ')}${fence}`;
}
