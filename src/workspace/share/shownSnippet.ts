import { cutText } from '../../foundation/text/cutText';

export const SHARE_CARD_QUOTE_MAX = 2000;

/** What the card shows of a chosen excerpt: its beginning, or the whole quote while nothing is chosen. */
export function shownSnippet(snippet: string, quote: string): string {
  return cutText(snippet.trim() || quote.trim(), SHARE_CARD_QUOTE_MAX);
}
