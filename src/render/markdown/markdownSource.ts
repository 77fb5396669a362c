/** The text as the renderer reads it: one kind of line end, and no wrapping around the whole of it. */
export function prepareMarkdownSource(text: string, unwrapOuterMarkdownFence = true): string {
  let source = text;
  // The renderer marks pieces with NUL characters, so none may come from outside.
  if (source.includes('\0')) source = source.replaceAll('\0', '');
  if (source.includes('\r')) source = source.replace(/\r\n?/g, '\n');
  return unwrapOuterMarkdownFence ? unwrapMarkdownFence(source) : source;
}

/**
 * Some models put their whole reply into a Markdown fence. A fence with more text after its end is no such wrapping:
 * it is an example within the reply. While the reply streams, the end may still be missing.
 */
function unwrapMarkdownFence(text: string): string {
  const opening = /^\s*```[^\S\n]*(?:md|markdown)[^\S\n]*(?:\n|$)/i.exec(text);
  if (!opening) return text;

  let inner: FenceOpening | null = null;
  let lineStart = opening[0].length;
  while (lineStart < text.length) {
    const newline = text.indexOf('\n', lineStart);
    const lineEnd = newline < 0 ? text.length : newline;
    const line = text.slice(lineStart, lineEnd).trim();
    if (inner) {
      if (closesFence(line, inner)) inner = null;
    } else {
      inner = readFenceOpening(line);
      if (inner?.marker === '```' && inner.infoString === '') {
        return text.slice(lineEnd).trim() === '' ? text.slice(opening[0].length, lineStart) : text;
      }
    }
    lineStart = lineEnd + 1;
  }
  return text.slice(opening[0].length);
}

export interface FenceOpening {
  /** All its backticks or tildes: a longer fence can hold a shorter one. */
  marker: string;
  infoString: string;
}

/** Takes a trimmed line. Backticks further on make it a line with inline code, not a fence. */
export function readFenceOpening(line: string): FenceOpening | null {
  if (!line.startsWith('```') && !line.startsWith('~~~')) return null;
  const marker = /^(?:`+|~+)/.exec(line)?.[0] ?? '';
  const infoString = line
    .slice(marker.length)
    .replace(/^[`~]+/, '')
    .trim();
  return infoString.includes('`') ? null : { marker, infoString };
}

export function closesFence(line: string, opening: FenceOpening): boolean {
  return line.startsWith(opening.marker);
}
