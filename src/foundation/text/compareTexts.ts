/** Compares ids or ISO times for sorting. Sort texts for users by the rules of their language instead. */
export function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
