/** Escaped HTML in which the tokens of the language stand in spans of class `hl-<kind>`. */
export function highlightCode(_code: string, _language: string): string {
  throw new Error('highlightCode is not built yet');
}
