/** What formulas hold and other things between the same marks don't, such as `\[OPTIONS\]`. */
const FORMULA_SIGN = /\\[a-zA-Z]|[\^=+<>{}]/;

/** These say by themselves that they are formulas, and models leave out the marks around them. */
const ENVIRONMENT = /^\\begin\{(?:(?:equation|align|alignat|gather)\*?|aligned|gathered|cases|array|[bBpvV]?matrix)\}/;
const CHEMISTRY = /\\(?:ce|pu)\{/y;
const LONGEST_CHEMISTRY = 500;

export function formulaEnd(opener: string): string {
  if (opener.startsWith('\\begin')) return opener.replace('begin', 'end');
  if (opener === '\\[') return '\\]';
  return opener === '\\(' ? '\\)' : opener;
}

/** What is typeset: an environment with its marks, and else only what stands between them. */
export function formulaSource(opener: string, text: string, isClosed: boolean): string {
  return opener.startsWith('\\begin') ? opener + text + (isClosed ? formulaEnd(opener) : '') : text.trim();
}

/**
 * The first formula of a line that is shown on its own. Dollar signs only begin one at the start of a line, brackets
 * anywhere. Its end may stand on a later line.
 */
export function findDisplayFormula(line: string): { index: number; opener: string } | null {
  if (line.startsWith('$$') && isDisplayFormula(line, 0, line.indexOf('$$', 2))) return { index: 0, opener: '$$' };
  const environment = ENVIRONMENT.exec(line)?.[0];
  if (environment) return { index: 0, opener: environment };
  if (!line.includes('\\[')) return null;
  const marks = /`[^`]+`|\\\\|\\\[/g;
  for (let mark = marks.exec(line); mark; mark = marks.exec(line)) {
    if (mark[0] !== '\\[') continue;
    const end = line.indexOf('\\]', mark.index);
    if (isDisplayFormula(line, mark.index, end)) return { index: mark.index, opener: '\\[' };
    // What follows has no end either.
    if (end < 0) return null;
    marks.lastIndex = end + 2;
  }
  return null;
}

function isDisplayFormula(line: string, start: number, end: number): boolean {
  const source = line.slice(start + 2, end < 0 ? line.length : end);
  if (end < 0) return source.trim() === '' || /\\[a-zA-Z]|[\^=]/.test(source);
  if (FORMULA_SIGN.test(source)) return true;
  const isAlone = line.slice(0, start).trim() === '' && line.slice(end + 2).trim() === '';
  return source.trim() !== '' && (isAlone || source.trim().length === 1 || /^\s.*\s$/.test(source));
}

/** Reads a chemical formula without marks around it. Its end is null when the text ends before. */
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
  /** Where the text after it begins. */
  end: number;
}

/** Reads the formula whose opening mark stands at `start`. */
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

const ARITHMETIC = /^(?:[\d\s.,*/·×÷−-]|\([\d\s.,*/·×÷−-]+\))+$/;

/** Prices, shell variables and the names of shares have dollar signs too. */
function isBetweenDollars(source: string, before: string, after: string): boolean {
  if (/\d/.test(after)) return false;
  // Spaces within both marks are allowed where nothing else could be meant.
  if (/^\s|\s$/.test(source)) return /^\s.*\s$/.test(source) && /\\[a-zA-Z]|\^/.test(source);
  if (/[a-zA-Z\d]/.test(before) && !source.includes('\\')) return false;
  // "$10 or 5$"
  const isProse = /(?:^|\s)[a-zA-Z]{2,}\s|^\d.*\s/.test(source) && !ARITHMETIC.test(source);
  if (isProse && !FORMULA_SIGN.test(source)) return false;
  // `$k$th` is a formula, `$HOME/$USER` and `${a}${b}` are none.
  return !/[a-zA-Z_{(]/.test(after) || !/[^\w)}\]'!]$|^[a-zA-Z_]{2,}$|^\{.*\}$/.test(source);
}

/** Whether the end of a growing text reads like a formula whose own end is still to come. */
export function beginsFormula(source: string): boolean {
  return /^(?:[^\s\w]|[a-zA-Z](?![a-zA-Z]))|\\[a-zA-Z]|\^/.test(source);
}
