/** Cuts a text to at most `max` code points. Appends "…" to a text that was cut, in addition to `max`. */
export function truncateWithEllipsis(text: string, max: number): string {
  const trimmed = text.trim();
  if (max <= 0) return '';
  const characters = [...trimmed];
  return characters.length <= max ? trimmed : `${characters.slice(0, max).join('').trimEnd()}…`;
}
