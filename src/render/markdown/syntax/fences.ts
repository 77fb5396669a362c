export interface FenceOpening {
  /** All of its backticks or tildes, because a longer fence can contain a shorter one. */
  marker: string;
  infoString: string;
}

/**
 * Parses a line without its indentation. Returns null if backticks follow later: then it is a line with inline code.
 */
export function readFenceOpening(line: string): FenceOpening | null {
  if (!line.startsWith('```') && !line.startsWith('~~~')) return null;
  const marker = /^(?:`+|~+)/.exec(line)?.[0] ?? '';
  const infoString = line.slice(marker.length).trim();
  return marker.startsWith('`') && infoString.includes('`') ? null : { marker, infoString };
}

/**
 * Returns a function to call with each fence line after the opening one, with the line before it, and with the text
 * after it. It returns whether the line closes the fence. Markdown in a fence can contain other fences: a fence line
 * with a language always opens one. A fence line without a language opens one after a blank line or a colon, if text
 * follows at once, and otherwise closes the innermost fence.
 */
export function followFence(opening: FenceOpening): (line: string, before: string, after: () => string) => boolean {
  const open = [opening];
  return (line, before, after) => {
    const innermost = open.at(-1) ?? opening;
    const fence = readFenceOpening(line.trim());
    if (!fence?.marker.startsWith(opening.marker)) return false;
    const isAfterBreak = /^$|:$/.test(before.trim());
    if (holdsMarkdown(innermost) && (fence.infoString || (isAfterBreak && /^[^\S\n]*\S/.test(after())))) {
      open.push(fence);
    } else if (closesFence(line, innermost)) {
      open.pop();
    }
    return open.length === 0;
  };
}

/**
 * Returns the position of the next line that begins with the marker of a fence, or the end of the text. `from` is the
 * beginning of a line.
 */
export function findFenceLine(text: string, from: number, { marker }: FenceOpening): number {
  for (let mark = text.indexOf(marker, from); mark >= 0; ) {
    const lineStart = Math.max(from, text.lastIndexOf('\n', mark) + 1);
    if (text.slice(lineStart, mark).trim() === '') return lineStart;
    const newline = text.indexOf('\n', mark);
    mark = newline < 0 ? -1 : text.indexOf(marker, newline);
  }
  return text.length;
}

function closesFence(line: string, { marker }: FenceOpening): boolean {
  const indent = line.search(/\S/);
  if (indent < 0 || indent > 3 || !line.startsWith(marker, indent)) return false;
  return line.trim() === (marker[0] ?? '').repeat(line.trim().length);
}

function holdsMarkdown({ infoString }: FenceOpening): boolean {
  return /^(?:md|markdown)\b/i.test(infoString);
}
