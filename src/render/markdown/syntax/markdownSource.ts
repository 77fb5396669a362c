import { findFenceLine, followFence } from './fences';

/** Normalizes the text for the renderer: unifies the line endings, and removes a fence around the whole text. */
export function prepareMarkdownSource(text: string, unwrapOuterMarkdownFence = true): string {
  let source = text;
  // Browsers don't show null characters, and some drop them where they matter.
  if (source.includes('\0')) source = source.replaceAll('\0', '');
  if (source.includes('\r')) source = source.replace(/\r\n?/g, '\n');
  return unwrapOuterMarkdownFence ? unwrapMarkdownFence(source) : source;
}

/**
 * Removes the Markdown fence that some models put around their whole reply. If more text follows the closing fence, the
 * fence is an example within the reply, and stays. While the reply streams, the closing fence may still be missing.
 */
function unwrapMarkdownFence(text: string): string {
  const opening = /^\s*(`{3,})[^\S\n]*(?:md|markdown)[^\S\n]*(?:\n|$)/i.exec(text);
  if (!opening) return text;

  const fence = { marker: opening[1] ?? '', infoString: 'markdown' };
  const isEnd = followFence(fence);
  const start = opening[0].length;
  for (let lineStart = findFenceLine(text, start, fence); lineStart < text.length; ) {
    const newline = text.indexOf('\n', lineStart);
    const lineEnd = newline < 0 ? text.length : newline;
    const before = lineStart === start ? '' : text.slice(text.lastIndexOf('\n', lineStart - 2) + 1, lineStart - 1);
    if (isEnd(text.slice(lineStart, lineEnd), before, () => text.slice(lineEnd + 1))) {
      return text.slice(lineEnd).trim() === '' ? text.slice(start, lineStart) : text;
    }
    lineStart = findFenceLine(text, lineEnd + 1, fence);
  }
  return text.slice(start);
}
