/** The drawing without what could run code or reach out of it; null when the text is no drawing. */
export function sanitizeSvg(_text: string): string | null {
  throw new Error('sanitizeSvg is not built yet');
}
