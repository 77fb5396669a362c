/** Matches what formulas contain, and other text between the same marks, such as `\[OPTIONS\]`, doesn't. */
const FORMULA_SIGN = /\\[a-zA-Z]|[\^=+<>{}]/;

const ARITHMETIC = /^(?:[\d\s.,+*/·×÷−-]|\([\d\s.,+*/·×÷−-]+\))+$/;

/** These environments are always formulas, and models omit the marks around them. */
const ENVIRONMENT = /^\\begin\{(?:(?:equation|align|alignat|gather)\*?|aligned|gathered|cases|array|[bBpvV]?matrix)\}/;
const CHEMISTRY = /\\(?:ce|pu)\{/y;
const LONGEST_CHEMISTRY = 500;

export function formulaEnd(opener: string): string {
  if (opener.startsWith('\\begin')) return opener.replace('begin', 'end');
  if (opener === '\\[') return '\\]';
  return opener === '\\(' ? '\\)' : opener;
}

/**
 * Returns the text to typeset: an environment with its `\begin` and `\end`, or else only the text between the marks.
 */
export function formulaSource(opener: string, text: string, isClosed: boolean): string {
  return opener.startsWith('\\begin') ? opener + text + (isClosed ? formulaEnd(opener) : '') : text.trim();
}

/**
 * Finds the first display formula that begins in a line. Dollar signs begin one only at the start of the line, `\[`
 * anywhere. The formula may end on a later line. In a growing line, its beginning is enough.
 */
export function findDisplayFormula(line: string, isGrowing = false): { index: number; opener: string } | null {
  if (line.startsWith('$$')) {
    const end = line.indexOf('$$', 2);
    const begins = isGrowing && end < 0 && beginsFormula(line.slice(2));
    if (begins || isDisplayFormula(line, 0, end)) return { index: 0, opener: '$$' };
  }
  const environment = ENVIRONMENT.exec(line)?.[0];
  if (environment) return { index: 0, opener: environment };
  if (!line.includes('\\[')) return null;
  const marks = /`[^`]+`|\\\\|\\\[/g;
  for (let mark = marks.exec(line); mark; mark = marks.exec(line)) {
    if (mark[0] !== '\\[') continue;
    const end = line.indexOf('\\]', mark.index);
    if (isDisplayFormula(line, mark.index, end)) return { index: mark.index, opener: '\\[' };
    // Later formulas in the line have no end either.
    if (end < 0) return null;
    marks.lastIndex = end + 2;
  }
  return null;
}

function isDisplayFormula(line: string, start: number, end: number): boolean {
  const source = line.slice(start + 2, end < 0 ? line.length : end);
  if (end < 0) return source.trim() === '' || /\\[a-zA-Z]|[\^=]/.test(source) || ARITHMETIC.test(source);
  if (FORMULA_SIGN.test(source)) return true;
  const isAlone = line.slice(0, start).trim() === '' && line.slice(end + 2).trim() === '';
  return source.trim() !== '' && (isAlone || source.trim().length === 1 || /^\s.*\s$/.test(source));
}

/** Reads a chemical formula without marks around it. Its `end` is null if the text ends before the formula. */
export function readChemistry(text: string, start: number): { end: number | null } | null {
  CHEMISTRY.lastIndex = start;
  if (!CHEMISTRY.test(text)) return null;
  let open = 1;
  for (let end = CHEMISTRY.lastIndex; end < start + LONGEST_CHEMISTRY; end += 1) {
    const character = text[end];
    if (character === undefined) return { end: null };
    if (character === '{') open += 1;
    else if (character === '}') open -= 1;
    if (open === 0) return { end: end + 1 };
  }
  return null;
}

interface InlineFormula {
  source: string;
  /** The position after the formula. */
  end: number;
}

/** Reads the formula whose opening mark is at `start`. */
export function readInlineFormula(text: string, start: number): InlineFormula | null {
  const opener = text.startsWith('$$', start) || text[start] === '\\' ? text.slice(start, start + 2) : '$';
  const from = start + opener.length;
  const closer = formulaEnd(opener);
  let end = text.indexOf(closer, from);
  while (opener === '$' && end > 0 && text[end - 1] === '\\') end = text.indexOf(closer, end + 1);
  const source = text.slice(from, end);
  if (end < 0 || source.trim() === '' || source.includes('`')) return null;
  if (opener === '$' && !isBetweenDollars(source, text[start - 1] ?? '', text[end + 1] ?? '')) return null;
  if (opener === '\\[' && !isDisplayFormula(text, start, end)) return null;
  return { source, end: end + closer.length };
}

/**
 * Whether the text between two dollar signs is a formula. Prices, shell variables and stocks have dollar signs, too.
 */
function isBetweenDollars(source: string, before: string, after: string): boolean {
  if (/\d/.test(after)) return false;
  // Spaces next to both marks are allowed if the text can only be a formula.
  if (/^\s|\s$/.test(source)) return /^\s.*\s$/.test(source) && /\\[a-zA-Z]|\^/.test(source);
  if (/[a-zA-Z\d]/.test(before) && !source.includes('\\')) return false;
  // Prose between prices, such as "$10 or 5$", isn't a formula.
  const isProse = /(?:^|\s)[a-zA-Z]{2,}\s|^\d.*\s/.test(source) && !ARITHMETIC.test(source);
  if (isProse && !FORMULA_SIGN.test(source)) return false;
  // `$k$th` is a formula, `$HOME/$USER` and `${a}${b}` aren't.
  return !/[a-zA-Z_{(]/.test(after) || !/[^\w)}\]'!]$|^[a-zA-Z_]{2,}$|^\{.*\}$/.test(source);
}

/** Not punctuation: in "It costs 5$, and", the text after the dollar sign is no formula. */
const BEGINNING = /^(?:\\|\{\}|[([|+-](?!\s|[a-zA-Z]{2})|[a-zA-Z](?![a-zA-Z])|[Ͱ-Ͽ∀-⋿])/;
/** A sign that only formulas have, unless there are words before it. */
const LATER_SIGN = /^(?:(?!\s[a-z]{2,}\s)[^^])*?(?:\\[a-zA-Z]|\^)/;

/**
 * Whether the end of a growing text looks like the beginning of a formula. `$5` is a price, and `${a}` a placeholder.
 */
export function beginsFormula(source: string, opener = '$'): boolean {
  if (opener === '\\(' || (opener === '$$' && ARITHMETIC.test(source))) return true;
  return BEGINNING.test(source) || LATER_SIGN.test(source);
}
