export const SHARE_CARD_QUOTE_MAX = 2000;

/** What the card shows of a chosen excerpt: its beginning, or the whole quote while nothing is chosen. */
export function shownSnippet(snippet: string, quote: string): string {
  const text = snippet.trim() || quote.trim();
  // The cut may have gone through an emoji, and half of one can't be drawn.
  return text.slice(0, SHARE_CARD_QUOTE_MAX).replace(/[\uD800-\uDBFF]$/, '');
}
