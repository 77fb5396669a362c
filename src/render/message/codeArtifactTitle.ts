/**
 * Gives a code block a readable title: known languages are looked up here, with keys in lower
 * case, and others keep their own name.
 */
const CODE_LANGUAGE_TITLES: ReadonlyMap<string, string> = new Map([
  ['typescript', 'TypeScript'],
  ['javascript', 'JavaScript'],
  ['python', 'Python'],
  ['rust', 'Rust'],
  ['go', 'Go'],
  ['java', 'Java'],
  ['bash', 'Shell Script'],
  ['html', 'HTML Document'],
  ['css', 'CSS Stylesheet'],
  ['svg', 'SVG Graphic'],
  ['json', 'JSON'],
  ['yaml', 'YAML'],
  ['sql', 'SQL Query'],
  ['markdown', 'Markdown'],
  ['md', 'Markdown'],
  ['text', 'Plain Text'],
  ['tsx', 'React TSX'],
  ['jsx', 'React JSX'],
  ['c', 'C'],
  ['cpp', 'C++'],
]);

/** Returns the title of a code block in the side panel. */
export function codeArtifactTitle(language: string): string {
  // An unknown "kotlin" becomes "Kotlin". Only the first letter changes, and an empty name stays
  // empty.
  return CODE_LANGUAGE_TITLES.get(language.toLowerCase()) ?? language.charAt(0).toUpperCase() + language.slice(1);
}
