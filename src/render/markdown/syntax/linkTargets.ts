export interface LinkTarget {
  address: string;
  title: string | null;
  /** The position after the target. */
  end: number;
}

const BRACKETED_ADDRESS = /\s*<((?:\\.|[^\\<>\n])*)>/y;
const TITLE =
  /\s+(?:"([^"\\]*(?:\\[\s\S][^"\\]*)*)"|'([^'\\]*(?:\\[\s\S][^'\\]*)*)'|\(([^()\\]*(?:\\[\s\S][^()\\]*)*)\))/y;
const CLOSING_BRACKET = /\s*\)/y;
const WEB_ADDRESS_WITH_SPACES = /\s*(https?:\/\/[^\s()][^()\n]{0,2000})\)/iy;

const DEEPEST_BRACKETS = 32;
const LONGEST_TITLE = 300;

/** Reads the part in parentheses after the text of a link. `start` is the position after the opening one. */
export function readLinkTarget(text: string, start: number): LinkTarget | null {
  const address = readAddress(text, start);
  const title = readTitle(text, address.end);
  const end = matchAt(CLOSING_BRACKET, text, title?.end ?? address.end)?.end;
  if (end !== undefined) return { address: address.address, title: title?.title ?? null, end };
  // Spaces in a URL have to be encoded, but not every author does that.
  const spaced = matchAt(WEB_ADDRESS_WITH_SPACES, text, start);
  return spaced && { address: plainText(spaced.groups[0] ?? '').trim(), title: null, end: spaced.end };
}

/** Whether the text ends within the target that begins at `start`. */
export function isTargetUnfinished(text: string, start: number): boolean {
  const rest = text.slice(readAddress(text, start).end);
  return rest.length < LONGEST_TITLE && /^\s*(?:["'(][^"')]*["')]?)?\s*$/.test(rest);
}

/** Reads an address, which ends at white space or at a closing parenthesis that it didn't open. */
export function readAddress(text: string, start: number): { address: string; end: number } {
  const bracketed = matchAt(BRACKETED_ADDRESS, text, start);
  if (bracketed) return { address: plainText(bracketed.groups[0] ?? ''), end: bracketed.end };
  let from = start;
  while (/\s/.test(text[from] ?? '')) from += 1;
  let end = from;
  for (let open = 0; end < text.length; end += 1) {
    const character = text.charAt(end);
    if (character === '\\' && /[!-/:-@[-`{-~]/.test(text[end + 1] ?? '')) end += 1;
    else if (character <= ' ') break;
    else if (character === '(' && ++open > DEEPEST_BRACKETS) break;
    else if (character === ')' && --open < 0) break;
  }
  return { address: plainText(text.slice(from, end)), end };
}

export function readTitle(text: string, start: number): { title: string; end: number } | null {
  const match = matchAt(TITLE, text, start);
  return match && { title: plainText(match.groups.find((group) => group !== undefined) ?? ''), end: match.end };
}

/**
 * Whether a text can be the address of a link: it begins with a scheme or a path, or is the name of a file. Brackets
 * before parentheses aren't always a link: `handlers[i](event)` is a call.
 */
export function looksLikeAddress(address: string): boolean {
  return /^(?:[a-z][a-z\d+.-]*:|[/.#?]|www\.)|\/|\.(?:[a-z]{2,4}|7z|mp[34])$/i.test(address);
}

const NAMED_CHARACTERS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: '\u00a0' };

/** Removes the backslashes of escaped characters, and decodes entities. */
export function plainText(text: string): string {
  if (!/[\\&]/.test(text)) return text;
  return text.replace(
    /\\([!-/:-@[-`{-~])|&(?:#(\d{1,7})|#x([\da-f]{1,6})|([a-z]+));/gi,
    (source, escaped?: string, decimal?: string, hexadecimal?: string, name?: string) => {
      if (escaped) return escaped;
      if (name) return NAMED_CHARACTERS[name] ?? source;
      const code = decimal ? Number(decimal) : Number.parseInt(hexadecimal ?? '', 16);
      return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : '\ufffd';
    },
  );
}

function matchAt(pattern: RegExp, text: string, start: number): { groups: (string | undefined)[]; end: number } | null {
  pattern.lastIndex = start;
  const match = pattern.exec(text);
  return match && { groups: match.slice(1), end: pattern.lastIndex };
}
