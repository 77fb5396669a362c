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
 * Takes the lines after the opening one by one, with the text behind each, and answers whether this one ends the fence.
 * A fence with Markdown holds fences of its own: a line with a language opens one there, and never ends any. Without a
 * language, the lines around it tell: a block begins after a blank line or a colon, and at once.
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
