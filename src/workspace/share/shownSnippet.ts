import { cutText } from '../../foundation/text/cutText';

export const SHARE_CARD_QUOTE_MAX = 2000;

/**
 * Returns the text for the card: the beginning of the selected excerpt, or of the whole quote if nothing is selected.
 */
export function shownSnippet(snippet: string, quote: string): string {
  return cutText(snippet.trim() || quote.trim(), SHARE_CARD_QUOTE_MAX);
}
