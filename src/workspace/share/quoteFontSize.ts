/** The maximum length of a quote in characters for each font size in pixels. */
const SIZES = [
  [40, 20],
  [90, 19],
  [160, 18],
  [280, 17],
  [450, 16],
  [800, 15],
  [1300, 14],
] as const;
const SMALLEST_SIZE = 13;

export function quoteFontSize(text: string): number {
  return SIZES.find(([longest]) => text.length <= longest)?.[1] ?? SMALLEST_SIZE;
}
