const TURNING_MARKS = /[\u202a-\u202e\u2066-\u2069]/g;

/**
 * Removes the control characters that change the writing direction from code that is shown or copied. They can make it
 * look like different code: part of a string can look like a comment, for example. Right-to-left words don't need them.
 */
export function plainCode(code: string): string {
  return code.replace(TURNING_MARKS, '');
}
