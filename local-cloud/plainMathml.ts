/** For each alphabet, the places of A, a, Α, α, 0 among Unicode's mathematical letters. Some lack Greek or digits. */
const ALPHABETS: Record<string, readonly (number | null)[]> = {
  bold: [0x1d400, 0x1d41a, 0x1d6a8, 0x1d6c2, 0x1d7ce],
  italic: [0x1d434, 0x1d44e, 0x1d6e2, 0x1d6fc, null],
  'bold-italic': [0x1d468, 0x1d482, 0x1d71c, 0x1d736, 0x1d7ce],
  script: [0x1d49c, 0x1d4b6, null, null, null],
  fraktur: [0x1d504, 0x1d51e, null, null, null],
  'double-struck': [0x1d538, 0x1d552, null, null, 0x1d7d8],
  'sans-serif': [0x1d5a0, 0x1d5ba, null, null, 0x1d7e2],
  monospace: [0x1d670, 0x1d68a, null, null, 0x1d7f6],
};
const FIRST_LETTERS = 'AaΑα0';
const RANGES = [/[A-Z]/, /[a-z]/, /[Α-Ϊ]/, /[α-ϐ]/, /\d/];
/** Symbols that follow the Greek letters of an alphabet, each with the character at the same place after `Ω` or `ω`. */
const GREEK_SYMBOLS = '∇Ϊ∂ϊϵϋϑόϰύϕώϱϏϖϐ';

/** Letters that Unicode had before the others. Their places among the others are empty. */
const OLDER_LETTERS: Record<string, string> = {
  italic: 'hℎ',
  script: 'BℬEℰFℱHℋIℐLℒMℳRℛeℯgℊoℴ',
  fraktur: 'CℭHℌIℑRℜZℨ',
  'double-struck': 'CℂHℍNℕPℙQℚRℝZℤ',
};

/** A formula, and how it looks in the app. */
const FORMULA = /(<math.*?<\/math>)<\/span><span class="katex-html"(.*?)(?=<math|$)/gs;
const STYLED_SIGN = /<(m[in]) mathvariant="(?!normal)([a-z-]+)">([^<&]*)</g;
const NUMBER = /<span class="eqn-num">|<span><span class="mord text">/g;
const TABLE_TAG = /<mtable[^>]*>|<\/mtable>|<mtr>|<mtd[^>]*>/g;
/** The empty cells on both sides of a numbered equation, and the one for its number. */
const NUMBER_GLUE = '<mtd class ="mtr-glue">';
const NUMBER_CELL = '<mtd class ="mml-eqn-num">';

/**
 * Adapts the formulas of a rendered text to pages without the typesetter's stylesheet. Browsers no longer support the
 * attributes that select an alphabet or align a column, and the numbers of equations are missing.
 */
export function writePlainMathml(html: string): string {
  let lastNumber = 0;
  return html.replace(FORMULA, (whole, formula: string, look: string) => {
    const numbers = readNumbers(look).map((number) => number || `(${++lastNumber})`);
    const styled = formula.replace(STYLED_SIGN, (_, tag, style, text) => `<${tag}>${styleLetters(text, style)}<`);
    return whole.replace(formula, () => completeTables(styled, numbers));
  });
}

function styleLetters(text: string, style: string): string {
  return text.replace(/[A-Za-zΑ-Ωα-ω0-9∇∂ϵϑϰϕϱϖ]/g, (letter) => {
    const older = OLDER_LETTERS[style] ?? '';
    if (older.includes(letter)) return older.charAt(older.indexOf(letter) + 1);
    const placed = GREEK_SYMBOLS.includes(letter) ? GREEK_SYMBOLS.charAt(GREEK_SYMBOLS.indexOf(letter) + 1) : letter;
    const range = RANGES.findIndex((it) => it.test(placed));
    const first = ALPHABETS[style]?.[range];
    return first ? String.fromCodePoint(first + placed.charCodeAt(0) - FIRST_LETTERS.charCodeAt(range)) : letter;
  });
}

/** Returns the numbers of the equations in a formula. Those that the page has to count are empty. */
function readNumbers(look: string): string[] {
  const [, numbers = ''] = look.split('<span class="katex-tag">');
  return Array.from(numbers.matchAll(NUMBER), ({ index }) => readElement(numbers.slice(index)));
}

/** Returns the text of the element at the beginning of `html`. */
function readElement(html: string): string {
  let depth = 0;
  for (const { 0: tag, index } of html.matchAll(/<\/?span/g)) {
    depth += tag === '<span' ? 1 : -1;
    if (depth === 0) return html.slice(0, index).replace(/<[^>]*>|\u200b/g, '');
  }
  return '';
}

interface Table {
  /** The alignments of the columns, in order. */
  alignments: string[];
  /** Whether columns touch, like the two sides of aligned equations. */
  isTight: boolean;
  /** The index of the next column. */
  column: number;
}

/** Writes the numbers of equations, and the alignments and widths of cells as styles. */
function completeTables(formula: string, numbers: string[]): string {
  const tables: Table[] = [];
  const isNumbered = formula.includes(NUMBER_GLUE);
  return formula.replace(TABLE_TAG, (tag, place: number) => {
    const table = tables.at(-1);
    if (tag.startsWith('<mtable')) {
      const alignments = /columnalign="([^"]*)"/.exec(tag)?.[1]?.split(' ') ?? [];
      tables.push({ alignments, isTight: tag.includes('columnspacing="0em'), column: 0 });
      const isWide = tag.includes('width="100%"') || (isNumbered && tables.length === 1);
      return isWide ? '<mtable style="width:100%">' : '<mtable>';
    }
    if (tag === '</mtable>') tables.pop();
    if (!table || tag === '</mtable>') return tag;
    if (tag === '<mtr>') {
      table.column = 0;
      // Equations without a number lack the empty cell before those with one.
      const isShort = isNumbered && tables.length === 1 && !formula.startsWith(NUMBER_GLUE, place + tag.length);
      return isShort ? '<mtr><mtd></mtd>' : tag;
    }
    if (tag === NUMBER_GLUE || tag.includes('width="50%"')) return '<mtd style="width:50%">';
    if (tag === NUMBER_CELL) return `<mtd style="text-align:-webkit-right"><mtext>${numbers.shift() ?? ''}</mtext>`;
    const side = table.alignments[table.column++] ?? 'center';
    if (side === 'center') return '<mtd>';
    return `<mtd style="text-align:-webkit-${side}${table.isTight ? `;padding-${side}:0` : ''}">`;
  });
}
