/**
 * The key of a keyboard event, for shortcuts. A Russian or Greek keyboard sends its own letters; what counts is the Latin
 * one on the same key.
 */
export function latinKey({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  if (key.length !== 1 || key <= '~') return key;
  return (code === 'Comma' ? ',' : /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) ?? key;
}
