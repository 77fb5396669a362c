const TURNING_MARKS = /[\u202a-\u202e\u2066-\u2069]/g;

/**
 * Code as it is shown and copied. Characters that turn the writing around can let it read as other code: the end of a text
 * looks like what follows it. Words from right to left need none of them.
 */
export function plainCode(code: string): string {
  return code.replace(TURNING_MARKS, '');
}
