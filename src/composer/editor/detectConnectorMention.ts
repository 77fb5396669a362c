export interface ConnectorMentionQuery {
  /** The position of the at sign. */
  from: number;
  /** The position of the caret. */
  to: number;
  query: string;
  /** The at sign with the query, to check later whether the mention is still there. */
  expectedText: string;
}

const MENTION_QUERY_MAX_LENGTH = 48;
const WORD_CONTINUES = /^[\p{L}\p{N}\p{M}_.-]/u;
/** In these scripts, there may be no space before a mention. */
const MAY_PRECEDE = /(?:\s|\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Hangul})$/u;

/** Returns the "@name" that the user is writing at the caret, or null. */
export function detectConnectorMention(
  text: string,
  selection: { from: number; to: number },
): ConnectorMentionQuery | null {
  const { from, to: caret } = selection;
  if (from !== caret || caret < 0 || caret > text.length) return null;
  if (WORD_CONTINUES.test(text.slice(caret, caret + 2))) return null;

  const reach = text.slice(Math.max(0, caret - MENTION_QUERY_MAX_LENGTH - 1), caret);
  const query = /@([^\s@]*)$/.exec(reach)?.[1];
  if (query === undefined) return null;
  const at = caret - query.length - 1;
  const before = text.slice(Math.max(0, at - 2), at);
  if (before !== '' && !MAY_PRECEDE.test(before)) return null;
  return { from: at, to: caret, query, expectedText: `@${query}` };
}
