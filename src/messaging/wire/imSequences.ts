/**
 * Validates and orders sequence numbers that stay strings, because values up to this limit exceed
 * what a JavaScript number holds exactly.
 */
const MAX_SEQUENCE = 2n ** 63n - 1n;

export function isImSequence(text: string): boolean {
  // Leading zeros are refused, so each number has one spelling. Nineteen digits can still exceed
  // the limit, hence the second test.
  return /^(0|[1-9][0-9]{0,18})$/.test(text) && BigInt(text) <= MAX_SEQUENCE;
}

/** Sequence numbers are decimal strings of up to 2^63 − 1. */
export function parseImSequence(text: string): string {
  if (!isImSequence(text)) throw new Error('Invalid IM sequence');
  return text;
}

export function compareImSequences(a: string, b: string): -1 | 0 | 1 {
  const difference = BigInt(a) - BigInt(b);
  return difference < 0n ? -1 : difference > 0n ? 1 : 0;
}
