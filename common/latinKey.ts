/**
 * Returns the key of a keyboard event, for shortcuts. On a Russian or Greek keyboard, that is the Latin letter on the
 * same key. On a French or Czech keyboard, typing a digit needs Shift; there the key alone counts as its digit, unless
 * AltGr is pressed.
 */
export function latinKey(event: Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey' | 'getModifierState'>): string {
  const { key, code } = event;
  const digit = /^Digit(\d)$/.exec(code)?.[1];
  if (digit && !event.shiftKey && !event.getModifierState('AltGraph')) return digit;
  if (key.length !== 1 || key <= '~') return key;
  return (code === 'Comma' ? ',' : /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) ?? key;
}
