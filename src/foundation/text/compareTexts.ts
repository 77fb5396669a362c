/** The order of ids and of ISO times. For what people read, compare in their language. */
export function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}
