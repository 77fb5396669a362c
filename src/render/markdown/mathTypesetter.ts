/** The HTML of one formula, or its escaped source while the typesetter is missing. */
export function renderMath(_source: string, _display: boolean): string {
  throw new Error('renderMath is not built yet');
}

/** Turns true once formulas can be typeset, and draws the view again at that moment. */
export function useMathTypesetterReady(): boolean {
  throw new Error('useMathTypesetterReady is not built yet');
}
