export interface LinkTarget {
  address: string;
  title: string | null;
  /** Where the text after the target begins. */
  end: number;
}

const BRACKETED_ADDRESS = /\s*<((?:\\.|[^\\<>\n])*)>/y;
const TITLE =
  /\s+(?:"([^"\\]*(?:\\[\s\S][^"\\]*)*)"|'([^'\\]*(?:\\[\s\S][^'\\]*)*)'|\(([^()\\]*(?:\\[\s\S][^()\\]*)*)\))/y;
const CLOSING_BRACKET = /\s*\)/y;
const WEB_ADDRESS_WITH_SPACES = /\s*(https?:\/\/[^\s()][^()\n]{0,2000})\)/iy;

const DEEPEST_BRACKETS = 32;
const LONGEST_TITLE = 300;

/** Reads what stands in round brackets behind the text of a link; `start` is the place after the opening one. */
export function readLinkTarget(text: string, start: number): LinkTarget | null {
  const address = readAddress(text, start);
  const title = readTitle(text, address.end);
  const end = matchAt(CLOSING_BRACKET, text, title?.end ?? address.end)?.end;
  if (end !== undefined) return { address: address.address, title: title?.title ?? null, end };
  // Spaces belong into an address as signs of their own, but not every author knows.
  const spaced = matchAt(WEB_ADDRESS_WITH_SPACES, text, start);
  return spaced && { address: plainText(spaced.groups[0] ?? '').trim(), title: null, end: spaced.end };
}

/** Whether the text ends within a target that began at `start`. */
export function isTargetUnfinished(text: string, start: number): boolean {
  const rest = text.slice(readAddress(text, start).end);
  return rest.length < LONGEST_TITLE && /^\s*(?:["'(][^"')]*["')]?)?\s*$/.test(rest);
}

/** An address ends with white space or with a closing bracket that it did not open. */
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
 * Brackets that follow each other are not always a link: `handlers[i](event)` is a call. An address begins with a scheme
 * or a path, or names a file.
 */
export function looksLikeAddress(address: string): boolean {
  return /^(?:[a-z][a-z\d+.-]*:|[/.#?]|www\.)|\/|\.(?:[a-z]{2,4}|7z|mp[34])$/i.test(address);
}

const NAMED_CHARACTERS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: '\u00a0' };

/** Without the backslashes and the names that stand for characters. */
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
