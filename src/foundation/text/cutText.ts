/** At most so many UTF-16 units, without half an emoji at the end: it can't be drawn, and some services refuse it. */
export function cutText(text: string, maxLength: number): string {
  return text.length > maxLength ? text.slice(0, maxLength).replace(/[\ud800-\udbff]$/, '') : text;
}
