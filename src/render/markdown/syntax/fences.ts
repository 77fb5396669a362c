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
 * Returns a function to call with each line after the opening one, and with the text after that line. It returns
 * whether the line closes the fence. Markdown in a fence can contain other fences: a fence line with a language always
 * opens one. A fence line without a language opens one after a blank line or a colon, if text follows at once, and
 * otherwise closes the innermost fence.
 */
export function followFence(opening: FenceOpening): (line: string, after: () => string) => boolean {
  const open = [opening];
  let previous = '';
  return (line, after) => {
    const innermost = open.at(-1) ?? opening;
    const fence = /^\s*(?:```|~~~)/.test(line) ? readFenceOpening(line.trim()) : null;
    const isAfterBreak = /^$|:$/.test(previous);
    previous = line.trim();
    if (!fence?.marker.startsWith(opening.marker)) return false;
    if (holdsMarkdown(innermost) && (fence.infoString || (isAfterBreak && /^[^\S\n]*\S/.test(after())))) {
      open.push(fence);
    } else if (closesFence(line, innermost)) {
      open.pop();
    }
    return open.length === 0;
  };
}

function closesFence(line: string, { marker }: FenceOpening): boolean {
  const indent = line.search(/\S/);
  if (indent < 0 || indent > 3 || !line.startsWith(marker, indent)) return false;
  return line.trim() === (marker[0] ?? '').repeat(line.trim().length);
}

function holdsMarkdown({ infoString }: FenceOpening): boolean {
  return /^(?:md|markdown)\b/i.test(infoString);
}
