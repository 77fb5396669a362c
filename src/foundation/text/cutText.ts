/**
 * Cuts a text to at most `maxLength` UTF-16 units. Never leaves half an emoji at the end, which can't be displayed, and
 * which some services refuse.
 */
export function cutText(text: string, maxLength: number): string {
  return text.length > maxLength ? text.slice(0, maxLength).replace(/[\ud800-\udbff]$/, '') : text;
}
