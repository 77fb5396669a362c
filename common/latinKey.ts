/**
 * The key of a keyboard event, for shortcuts. A Russian or Greek keyboard sends its own letters; what counts is the Latin
 * one on the same key. A French or Czech one has its digits behind Shift; there the key alone counts as its digit, and
 * only AltGr gives it another meaning.
 */
export function latinKey(event: Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey' | 'getModifierState'>): string {
  const { key, code } = event;
  const digit = /^Digit(\d)$/.exec(code)?.[1];
  if (digit && !event.shiftKey && !event.getModifierState('AltGraph')) return digit;
  if (key.length !== 1 || key <= '~') return key;
  return (code === 'Comma' ? ',' : /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) ?? key;
}
