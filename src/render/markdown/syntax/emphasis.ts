import { readMarksInCode } from '../../../foundation/text/marksInCode';

/** A run of marks such as `**`, and the tags that replace it. */
interface MarkRun {
  sign: string;
  /** The number of marks that are still text. */
  length: number;
  canOpen: boolean;
  canClose: boolean;
  /** Stays text at the end of a growing text, because it is probably code. */
  needsCloser: boolean;
  /** The index of the run in the pieces of HTML. */
  piece: number;
  closingTags: string;
  openingTags: string;
}

const CJK = /[\u3000-\u303f\u3040-\u30ff\u3400-\u9fff\uac00-\ud7af\uf900-\ufaff\uff00-\uffef]/;
const PUNCTUATION = /[\p{P}\p{S}]/u;
const NOT_IN_CODE = { mayOpen: true, mayClose: true, needsCloser: false };

/**
 * Finds emphasis by the rules of CommonMark, except that punctuation doesn't matter next to scripts without spaces, and
 * between bold words and the next word. There, the rules would show marks that the author meant as emphasis.
 */
export class Emphasis {
  readonly #pieces: string[];
  readonly #runs: MarkRun[] = [];
  #missingMarks = '';

  /** `pieces` is the HTML of the text so far. Each run adds one piece. */
  constructor(pieces: string[]) {
    this.#pieces = pieces;
  }

  /** Pass this to `resolve` later, to resolve only the runs added since. */
  get length(): number {
    return this.#runs.length;
  }

  /** The marks that would close the emphasis that was open at the end. */
  get missingMarks(): string {
    return this.#missingMarks;
  }

  addRun(text: string, start: number, end: number): void {
    const sign = text.charAt(start);
    const length = end - start;
    const { canOpen, canClose, needsCloser } = readSides(text, start, end);
    this.#runs.push({
      sign,
      length,
      canOpen,
      canClose,
      needsCloser,
      piece: this.#pieces.length,
      closingTags: '',
      openingTags: '',
    });
    this.#pieces.push(sign.repeat(length));
  }

  /** Turns the runs from index `from` on into tags. Runs without a counterpart stay text. */
  resolve(from: number, closesAtEnd = false): void {
    const runs = this.#runs.splice(from);
    const open: MarkRun[] = [];
    // Keeps the search linear: for each kind of closing run, the piece before which nothing matches it.
    const floors = new Map<string, number>();
    for (const run of runs) {
      const kind = `${run.sign}${run.canOpen}${run.length % 3}`;
      while (run.canClose && run.length > 0) {
        const floor = floors.get(kind) ?? 0;
        let partner = open.length - 1;
        while (partner >= 0 && !match(open[partner] ?? run, run)) {
          partner = (open[partner]?.piece ?? 0) > floor ? partner - 1 : -1;
        }
        const opener = open[partner];
        if (!opener) {
          floors.set(kind, run.piece);
          break;
        }
        open.length = partner + 1;
        join(opener, run);
        if (opener.length === 0) open.pop();
      }
      if (run.canOpen && run.length > 0) open.push(run);
    }
    if (closesAtEnd) this.#closeAtEnd(open);
    for (const run of runs) {
      this.#pieces[run.piece] = run.closingTags + run.sign.repeat(run.length) + run.openingTags;
    }
  }

  /** Closes emphasis whose end is still missing in a growing text, so that the text already looks as it will. */
  #closeAtEnd(open: MarkRun[]): void {
    for (const run of open.filter(({ needsCloser }) => !needsCloser).reverse()) {
      this.#missingMarks += run.sign.repeat(run.length);
      const end: MarkRun = { ...run, closingTags: '' };
      while (run.length > 0) join(run, end);
      this.#pieces.push(end.closingTags);
    }
  }
}

function join(opener: MarkRun, closer: MarkRun): void {
  const length = Math.min(opener.length, closer.length, 2);
  const tag = opener.sign === '~' ? 'del' : length === 2 ? 'strong' : 'em';
  opener.length -= length;
  closer.length -= length;
  opener.openingTags = `<${tag}>${opener.openingTags}`;
  closer.closingTags += `</${tag}>`;
}

function match(opener: MarkRun, closer: MarkRun): boolean {
  if (opener.sign !== closer.sign) return false;
  // In `**a*b**`, a run that could both open and close must not match the inner mark.
  if (!opener.canClose && !closer.canOpen) return true;
  return (opener.length + closer.length) % 3 !== 0 || (opener.length % 3 === 0 && closer.length % 3 === 0);
}

function readSides(text: string, start: number, end: number): Pick<MarkRun, 'canOpen' | 'canClose' | 'needsCloser'> {
  const sign = text[start];
  const length = end - start;
  const before = text.charAt(start - 1);
  const after = text.charAt(end);
  // A single tilde means "about", and 5*3*2 is a product.
  if ((sign === '~' && length !== 2) || (/\d/.test(before) && /\d/.test(after))) {
    return { canOpen: false, canClose: false, needsCloser: false };
  }
  const isSpaceBefore = before === '' || /\s/.test(before);
  const isSpaceAfter = after === '' || /\s/.test(after);
  const isMarkBefore = PUNCTUATION.test(before);
  const isMarkAfter = PUNCTUATION.test(after);
  const opens = !isSpaceAfter && (!isMarkAfter || isSpaceBefore || isMarkBefore);
  const closes = !isSpaceBefore && (!isMarkBefore || isSpaceAfter || isMarkAfter);
  // Only a shortcut: at the edge of a plain word, the marks can't belong to code.
  const isAtWord = isSpaceBefore !== isSpaceAfter && !isMarkBefore && !isMarkAfter;
  const isPlain = sign === '~' || (sign === '*' && isAtWord);
  const { mayOpen, mayClose, needsCloser } = isPlain ? NOT_IN_CODE : readMarksInCode(text, start, end);
  if (sign === '_') {
    return {
      canOpen: mayOpen && opens && (!closes || isMarkBefore),
      canClose: mayClose && closes && (!opens || isMarkAfter),
      needsCloser,
    };
  }
  const isBesideCjk = CJK.test(before) || CJK.test(after);
  const beginsBold = () => length === 2 && /["'“‘„‚«»‹›([$`<]/.test(after);
  const endsBold = () => length === 2 && /["'”’“‘«»‹›:.,;!?)\]%`]/.test(before);
  return {
    canOpen: mayOpen && (opens || (!isSpaceAfter && (isBesideCjk || beginsBold()))),
    canClose: mayClose && (closes || (!isSpaceBefore && (isBesideCjk || endsBold()))),
    needsCloser,
  };
}
