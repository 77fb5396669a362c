export interface FenceOpening {
  /** All its backticks or tildes: a longer fence can hold a shorter one. */
  marker: string;
  infoString: string;
}

/** Takes a line without its indentation. Backticks further on make it a line with inline code, not a fence. */
export function readFenceOpening(line: string): FenceOpening | null {
  if (!line.startsWith('```') && !line.startsWith('~~~')) return null;
  const marker = /^(?:`+|~+)/.exec(line)?.[0] ?? '';
  const infoString = line.slice(marker.length).trim();
  return marker.startsWith('`') && infoString.includes('`') ? null : { marker, infoString };
}

/**
 * Gets each line after the opening one, with the text behind it, and answers whether that line ends the fence. Markdown
 * in a fence can hold fences of its own. There, a fence line with a language always opens one. One without a language
 * opens one after a blank line or a colon, if text follows at once; else it ends the innermost fence.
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
