import type { Piece } from '../pieces';
import { escapeCode } from './escapeCode';
import { compileSyntaxRules, isClosed, scanCode, type UnclosedToken } from './highlightCode';

/** In characters: about fifty lines. */
const PART_LENGTH = 2000;
/** With fewer parts, laying out all of them is faster than finding out which ones are far from the screen. */
const MANY_PARTS = 40;
const LINE_HEIGHT_EM = 1.6;

/**
 * In characters: some thousand lines. The rest of a longer file isn't highlighted, because that takes a hundred times
 * as long as plain text.
 */
const LONGEST_COLOURED_CODE = 200_000;

export interface ColouredCode {
  code: string;
  language: string;
  parts: readonly CodePart[];
  unclosed: readonly UnclosedToken[];
}

/** Whole lines, which are laid out separately. Adding a line to a long file is then as fast as to a short one. */
interface CodePart extends Piece {
  /** The position after it. */
  end: number;
}

/** Highlights code. `earlier` is the same code while it was shorter: its finished parts are reused. */
export function colourCode(code: string, language: string, earlier?: ColouredCode): ColouredCode {
  const isContinued = earlier?.language === language && code.startsWith(earlier.code);
  if (isContinued && code.length === earlier.code.length) return earlier;

  const rulesEnd =
    code.length <= LONGEST_COLOURED_CODE ? code.length : code.lastIndexOf('\n', LONGEST_COLOURED_CODE) + 1;
  const parts = isContinued ? finishedParts(earlier, code.slice(0, rulesEnd)) : [];
  const start = parts.at(-1)?.end ?? 0;
  const unclosed = isContinued ? earlier.unclosed.filter(({ position }) => position < start) : [];
  const rules = unclosed.at(-1)?.nextRules ?? compileSyntaxRules(language);

  const divider = new CodeDivider(code, parts, start);
  if (rules && start < rulesEnd) {
    const found = scanCode(code.slice(start, rulesEnd), rules, (from, to, className) => {
      divider.addText(start + from);
      divider.addToken(start + to, className);
    });
    unclosed.push(...found.map((token) => ({ ...token, position: start + token.position })));
  }
  divider.addText(code.length);
  return { code, language, parts: divider.end(), unclosed };
}

/** Returns the parts that look the same now that the code has grown. */
function finishedParts({ code, parts, unclosed }: ColouredCode, grownCode: string): CodePart[] {
  const closed = unclosed.find((token) => isClosed(token, grownCode));
  let count = closed ? parts.findIndex(({ end }) => end > closed.position) : parts.length - 1;
  // Some rules look at the next character after white space.
  while (count > 0 && code.slice(parts[count - 1]?.end).trim() === '') count -= 1;
  return parts.slice(0, Math.max(0, count));
}

class CodeDivider {
  readonly #code: string;
  readonly #parts: CodePart[];
  #start: number;
  #position: number;
  #html = '';

  constructor(code: string, parts: CodePart[], start: number) {
    this.#code = code;
    this.#parts = parts;
    this.#start = start;
    this.#position = start;
  }

  /** Adds the text up to `end`. A part can end within it. */
  addText(end: number): void {
    const text = this.#code.slice(this.#position, end);
    const offset = this.#position;
    for (let newline = text.indexOf('\n'); newline >= 0; newline = text.indexOf('\n', newline + 1)) {
      const lineStart = offset + newline + 1;
      if (lineStart < this.#code.length && (lineStart - this.#start >= PART_LENGTH || this.#isLongLine(lineStart))) {
        this.#html += escapeCode(this.#code.slice(this.#position, lineStart));
        this.#position = lineStart;
        this.#endPart();
      }
    }
    this.#html += escapeCode(this.#code.slice(this.#position, end));
    this.#position = end;
  }

  addToken(end: number, className: string): void {
    this.#html += escapeCode(this.#code.slice(this.#position, end), className);
    this.#position = end;
  }

  end(): readonly CodePart[] {
    if (this.#html !== '') this.#endPart();
    return this.#parts;
  }

  /** A line that is as long as a part becomes a part of its own. */
  #isLongLine(start: number): boolean {
    const newline = this.#code.indexOf('\n', start);
    return (newline < 0 ? this.#code.length : newline) - start >= PART_LENGTH;
  }

  #endPart(): void {
    const lines = this.#code.slice(this.#start, this.#position).trimEnd();
    const isSkipped = this.#parts.length >= MANY_PARTS;
    // The height is known because lines don't wrap, so the browser can skip the part while it is far from the screen.
    const attributes = isSkipped
      ? ` is-skipped" style="contain-intrinsic-height:${(lines.split('\n').length * LINE_HEIGHT_EM).toFixed(1)}em"`
      : '"';
    const html = lines.length > 2 * PART_LENGTH && !lines.includes('\n') ? divideLine(this.#html) : this.#html;
    this.#parts.push({ html: `<span class="code-part${attributes}>${html}</span>`, code: [], end: this.#position });
    this.#html = '';
    this.#start = this.#position;
  }
}

/** Divides a very long line, as in data files, into pieces that are laid out separately. */
function divideLine(html: string): string {
  const pieces = html.match(/(?:<span[^>]*>[^<]*<\/span>|&\w+;|[^<]){1,1000}/g) ?? [];
  return pieces.map((piece) => `<span class="code-piece">${piece}</span>`).join('');
}
