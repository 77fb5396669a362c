import { followFence } from './fences';

/** The text as the renderer reads it: one kind of line end, and no wrapping around the whole of it. */
export function prepareMarkdownSource(text: string, unwrapOuterMarkdownFence = true): string {
  let source = text;
  // Browsers would show none of them, and some drop them where they count.
  if (source.includes('\0')) source = source.replaceAll('\0', '');
  if (source.includes('\r')) source = source.replace(/\r\n?/g, '\n');
  return unwrapOuterMarkdownFence ? unwrapMarkdownFence(source) : source;
}

/**
 * Some models put their whole reply into a Markdown fence. A fence with more text after its end is no such wrapping:
 * it is an example within the reply. While the reply streams, the end may still be missing.
 */
function unwrapMarkdownFence(text: string): string {
  const opening = /^\s*(`{3,})[^\S\n]*(?:md|markdown)[^\S\n]*(?:\n|$)/i.exec(text);
  if (!opening) return text;

  const endsFence = followFence({ marker: opening[1] ?? '', infoString: 'markdown' });
  let lineStart = opening[0].length;
  while (lineStart < text.length) {
    const newline = text.indexOf('\n', lineStart);
    const lineEnd = newline < 0 ? text.length : newline;
    if (endsFence(text.slice(lineStart, lineEnd), () => text.slice(lineEnd + 1))) {
      return text.slice(lineEnd).trim() === '' ? text.slice(opening[0].length, lineStart) : text;
    }
    lineStart = lineEnd + 1;
  }
  return text.slice(opening[0].length);
}
