import { renderLink } from './renderLink';

const PUNCTUATION = new Set('.,!?;:\'"«»‘’“”。，！？；：');
const PUNCTUATION_ENTITIES = ['&quot;', '&#39;', '&apos;', '&gt;'];
const OPENING_BRACKETS: Record<string, string> = {
  ')': '(',
  ']': '[',
  '}': '{',
  '）': '（',
  '】': '【',
  '〉': '〈',
  '》': '《',
  '」': '「',
  '』': '『',
};

// Text without spaces between its words goes on right after an address: full-width punctuation ends it too.
const BARE_URL = /(?<![\w+.-])https?:\/\/[^\s<\0。，！？；：、]+/gi;

export interface AutolinkOptions {
  rich?: boolean;
  loadRemoteIcon?: boolean;
  /** An address at the very end may still be growing, so it stays text. */
  deferTrailingUrl?: boolean;
}

/** Links the addresses that stand in an escaped line as they are. `setAside` may replace each link by a mark. */
export function autolinkBareUrls(
  text: string,
  { rich, loadRemoteIcon, deferTrailingUrl }: AutolinkOptions = {},
  setAside: (html: string, source: string) => string = (html) => html,
): string {
  const emphasis = trackEmphasis(text);
  return text.replace(BARE_URL, (match, offset: number) => {
    const address = emphasis.cutAtEnd(match, offset);
    const { url, suffix } = splitTrailingUrlPunctuation(address);
    if (url.endsWith('://')) return match;
    const rest = suffix + match.slice(address.length);
    const mayGrow = deferTrailingUrl && offset + match.length === text.length;
    // After a full stop at the end, the name of the site may still go on: its icon waits.
    const options = { rich, labelMode: 'hostname' as const, loadRemoteIcon: loadRemoteIcon && !mayGrow };
    const html = mayGrow && rest === '' ? url : renderLink(url, url, options);
    return setAside(html, url) + rest;
  });
}

/** What ends a sentence or closes a bracket around the address is no part of it. */
export function splitTrailingUrlPunctuation(text: string): { url: string; suffix: string } {
  let end = text.length;
  const surplusBrackets = new Map<string, number>();
  for (;;) {
    const entity = PUNCTUATION_ENTITIES.find((candidate) => text.endsWith(candidate, end));
    const last = text[end - 1] ?? '';
    const opening = OPENING_BRACKETS[last];
    if (entity) {
      end -= entity.length;
    } else if (PUNCTUATION.has(last)) {
      end -= 1;
    } else if (opening) {
      const surplus = surplusBrackets.get(last) ?? count(text, last) - count(text, opening);
      if (surplus <= 0) break;
      surplusBrackets.set(last, surplus - 1);
      end -= 1;
    } else {
      break;
    }
  }
  return { url: text.slice(0, end), suffix: text.slice(end) };
}

function count(text: string, character: string): number {
  return text.split(character).length - 1;
}

/** An address may hold stars and tildes, but within emphasis the marks that end the emphasis end the address too. */
function trackEmphasis(text: string) {
  const marks = text.matchAll(/\*\*|\*|~~/g);
  const open = new Set<string>();
  let next = marks.next().value;

  function pass(end: number, see: (mark: string, index: number) => void) {
    for (; next && next.index < end; next = marks.next().value) see(next[0], next.index);
  }

  return {
    cutAtEnd(url: string, offset: number): string {
      pass(offset, (mark, index) => {
        if (!open.delete(mark) && /\S/.test(text.charAt(index + mark.length))) open.add(mark);
      });
      let length = url.length;
      pass(offset + url.length, (mark, index) => {
        if (open.has(mark)) length = Math.min(length, index - offset);
      });
      return url.slice(0, length);
    },
  };
}
