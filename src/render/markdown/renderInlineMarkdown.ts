import { escapeCode } from './code/escapeCode';
import { plainCode } from './code/plainCode';
import { escapeHtml } from './escapeHtml';
import { completeMarkdownOptions, type MarkdownSettings } from './markdownOptions';
import { type MathMacros, renderGrowingMath } from './mathTypesetter';
import { renderImage } from './renderImage';
import { isAllowedLinkUrl, renderLink, renderUnfinishedLink, siteName } from './renderLink';
import { renderText } from './renderText';
import { findUrlEnd } from './syntax/bareUrls';
import { Emphasis } from './syntax/emphasis';
import { beginsFormula, formulaEnd, readChemistry, readInlineFormula } from './syntax/formulas';
import { type LinkDefinition, linkLabel } from './syntax/linkDefinitions';
import { isTargetUnfinished, type LinkTarget, looksLikeAddress, plainText, readLinkTarget } from './syntax/linkTargets';

export interface InlineContext {
  settings: MarkdownSettings;
  /** Link definitions by their labels. */
  definitions: ReadonlyMap<string, LinkDefinition>;
  renderMath(source: string, display: boolean): string;
  macros?: MathMacros;
}

/** The space isn't visible, but it separates the words for programs that read the page's text. */
const LINE_BREAK = ' <br>';

const SIGN = /[\\`*_~$[\]<&\n]|!\[|https?:\/\//gi;
const CHARACTER_NAME = /&(?:[a-z][a-z\d]{1,31}|#\d{1,7}|#x[\da-f]{1,6});/iy;
/** Browsers recognize these entities even at the beginning of a longer word: they would show `&params;` as `¶ms;`. */
const BEGINS_WITH_NAME =
  /^&(?!notin|notni|parallel|centerdot|ltimes)(?:[AEIOUYaeiouy]acute|[AEIOUaeiou](?:circ|grave|uml)|[ANOano]tilde|[Aa]ring|[Cc]?cedil|[Oo]slash|AElig|aelig|szlig|yuml|ETH|eth|THORN|thorn|AMP|amp|COPY|copy|GT|gt|LT|lt|QUOT|quot|REG|reg|acute|brvbar|cent|curren|deg|divide|frac\d\d|iexcl|iquest|[lr]aquo|macr|micro|middot|nbsp|not|ord[fm]|para|plusmn|pound|sect|shy|sup\d|times|uml|yen)[a-zA-Z\d]/;
const TAG = /<(?:br *\/?|(\/)?(sub|sup))>/iy;
const ADDRESS_IN_ANGLES = /<((?:https?:\/\/|mailto:)[^\s<>]+|[\w.+-]+@[\w-]+(?:\.[\w-]+)+)>/iy;
const REFERENCE = /\[((?:\\.|[^\\[\]]){0,999})\]/y;
const CITATION = /^[[^]?(\d{1,3})\]?$/;

/** The last characters of a growing text whose meaning may change when more of it arrives. */
const UNFINISHED_SIGN =
  /(?:\$*\\(?:ce?|pu?|[`*_~$])?|`+|\*+|_+|~+|\$+|!|<\/?[a-z]{0,3} *\/?|&#?[a-z\d]{0,8}|(?<!\w)h(?:t|tt|ttps?:?\/{0,2})?)$/i;
const LONGEST_UNFINISHED_SIGN = 12;
/**
 * Marks without meaning at the end of a text that was cut off, which are dropped. A dollar sign after a price is kept.
 */
const USELESS_SIGN = /(?:\\[`*_~$]?|`+|\*+|_+|~+|(?<!\d ?)\$+)$/;
const UNFINISHED_CITATION = /^[[^]{0,2}\d{0,3}\]{0,2}$/;
const UNFINISHED_ADDRESS = /^(?:h|ht|htt|https?:?\/?)?$/i;
const LONGEST_UNFINISHED_IMAGE = 500;
const LONGEST_LABEL = 999;
/** The longest run of emphasis marks. A longer run is a blank to fill in, and stays text. */
const LONGEST_RUN = 50;

/**
 * Renders the text of a block as HTML. In a growing text, everything that is open at its end is shown as if it were
 * closed.
 */
export function renderInlineMarkdown(text: string, context: InlineContext, isGrowing = false): string {
  if (text.search(SIGN) < 0 && !isGrowing) return renderText(text);
  return new InlineRenderer(text, context, isGrowing).render();
}

/** Returns a line that was cut off, with the marks that close what was open. */
export function closeInlineMarkdown(line: string): string {
  const settings = completeMarkdownOptions({ isCutOff: true });
  return new InlineRenderer(line, { settings, definitions: new Map(), renderMath: () => '' }, true).close();
}

interface Bracket {
  kind: '[' | '![' | 'sub' | 'sup';
  /** The position of the text after the bracket. */
  start: number;
  piece: number;
  firstRun: number;
}

/** Parses the text in one pass into pieces of HTML. Marks and brackets stay text until their counterparts are found. */
class InlineRenderer {
  readonly #text: string;
  readonly #context: InlineContext;
  readonly #isGrowing: boolean;
  readonly #pieces: string[] = [];
  readonly #emphasis = new Emphasis(this.#pieces);
  readonly #brackets: Bracket[] = [];
  readonly #openCounts = { '[': 0, '![': 0, sub: 0, sup: 0 };
  /** Links can't contain links, so the brackets before this one no longer begin any. */
  #firstLinkBracket = 0;
  /** Links without their own text, such as bare URLs. Within another link they are rendered as text. */
  readonly #bareLinks: { piece: number; text: string }[] = [];
  #missingBackticks = '';
  #codeMarks: Map<number, number[]> | null = null;
  /** The last position of each closing mark, so that a missing one isn't searched for again and again. */
  readonly #lastPlaces = new Map<string, number>();

  constructor(text: string, context: InlineContext, isGrowing: boolean) {
    const heldBack = context.settings.deferTrailingBareLinks ? UNFINISHED_SIGN : USELESS_SIGN;
    const end = isGrowing ? text.slice(-LONGEST_UNFINISHED_SIGN).search(heldBack) : -1;
    this.#text = end < 0 ? text : text.slice(0, Math.max(0, text.length - LONGEST_UNFINISHED_SIGN) + end);
    this.#context = context;
    this.#isGrowing = isGrowing;
  }

  render(): string {
    const text = this.#text;
    let position = 0;
    for (;;) {
      SIGN.lastIndex = position;
      const match = SIGN.exec(text);
      if (!match) break;
      const [sign] = match;
      const before = text.slice(position, match.index);
      if (before !== '') this.#pieces.push(renderText(sign === '\n' ? before.trimEnd() : before));
      position = this.#take(sign, match.index);
    }
    if (position < text.length) this.#pieces.push(renderText(text.slice(position)));
    if (this.#isGrowing) this.#closeBracketsAtEnd();
    this.#emphasis.resolve(0, this.#isGrowing);
    return this.#pieces.join('');
  }

  close(): string {
    this.render();
    return this.#text.trimEnd() + this.#missingBackticks + this.#emphasis.missingMarks;
  }

  /** Parses the syntax that begins with `sign`, and returns the position after it. */
  #take(sign: string, index: number): number {
    const next = index + sign.length;
    switch (sign) {
      case '\n':
        return this.#add(LINE_BREAK, next);
      case '\\':
        return this.#takeBackslash(index);
      case '`':
        return this.#takeCode(index);
      case '$':
        return this.#takeFormula(this.#text[next] === '$' ? '$$' : '$', index) ?? this.#add('$', next);
      case '*':
      case '_':
      case '~':
        return this.#takeMarks(sign, index);
      case '[':
      case '![':
        return this.#openBracket(sign, sign, next);
      case ']':
        return this.#closeBracket(index) ?? this.#add(']', next);
      case '&': {
        const name = matchAt(CHARACTER_NAME, this.#text, index)?.[0];
        // The browser knows all entities, and they never become markup.
        return name && !BEGINS_WITH_NAME.test(name) ? this.#add(name, index + name.length) : this.#add('&amp;', next);
      }
      case '<':
        return this.#takeTag(index) ?? this.#add('&lt;', next);
      default:
        return this.#takeUrl(sign, index);
    }
  }

  #add(html: string, next: number): number {
    this.#pieces.push(html);
    return next;
  }

  #takeBackslash(index: number): number {
    const next = this.#text.charAt(index + 1);
    if (next === '\n') return this.#add(LINE_BREAK, index + 2);
    const formula = next === '(' || next === '[' ? this.#takeFormula(`\\${next}`, index) : null;
    if (formula !== null) return formula;
    const chemistry = readChemistry(this.#text, index);
    if (chemistry?.end) {
      return this.#add(this.#context.renderMath(this.#text.slice(index, chemistry.end), false), chemistry.end);
    }
    if (chemistry && this.#isGrowing) {
      return this.#add(renderGrowingMath(this.#text.slice(index), false, this.#context.macros), this.#text.length);
    }
    return /[!-/:-@[-`{-~]/.test(next) ? this.#add(escapeHtml(next), index + 2) : this.#add('\\', index + 1);
  }

  #takeFormula(opener: string, index: number): number | null {
    const start = index + opener.length;
    if (this.#occursAfter(formulaEnd(opener), start)) {
      const formula = readInlineFormula(this.#text, index);
      return formula && this.#add(this.#context.renderMath(formula.source, false), formula.end);
    }
    const rest = this.#text.slice(start);
    if (!this.#isGrowing || !beginsFormula(rest, opener)) return null;
    return this.#add(renderGrowingMath(rest, false, this.#context.macros), this.#text.length);
  }

  #takeCode(index: number): number {
    const start = this.#endOfRun('`', index);
    const end = this.#findCodeEnd(start - index, start);
    if (end === null && !this.#isGrowing) return this.#add(this.#text.slice(index, start), start);
    const code = plainCode(this.#text.slice(start, end ?? undefined)).replaceAll('\n', ' ');
    // Spaces on both sides allow code to begin with a backtick. They aren't part of it.
    const isPadded = code.startsWith(' ') && code.endsWith(' ') && code.trim() !== '';
    this.#pieces.push(`<code>${renderText(isPadded ? code.slice(1, -1) : code, (piece) => escapeCode(piece))}</code>`);
    if (end !== null) return end + start - index;
    this.#missingBackticks = this.#text.slice(index, start);
    return this.#text.length;
  }

  /** Returns the position of the next run with this number of backticks, or null. */
  #findCodeEnd(length: number, from: number): number | null {
    if (!this.#codeMarks) {
      this.#codeMarks = new Map();
      for (const { 0: marks, index } of [...this.#text.matchAll(/`+/g)].reverse()) {
        const places = this.#codeMarks.get(marks.length);
        if (places) places.push(index);
        else this.#codeMarks.set(marks.length, [index]);
      }
    }
    const places = this.#codeMarks.get(length) ?? [];
    while ((places.at(-1) ?? from) < from) places.pop();
    return places.at(-1) ?? null;
  }

  #takeMarks(sign: string, index: number): number {
    const end = this.#endOfRun(sign, index);
    if (end - index > LONGEST_RUN) return this.#add(renderText(this.#text.slice(index, end)), end);
    this.#emphasis.addRun(this.#text, index, end);
    return end;
  }

  #endOfRun(sign: string, index: number): number {
    let end = index + 1;
    while (this.#text[end] === sign) end += 1;
    return end;
  }

  #takeTag(index: number): number | null {
    const address = matchAt(ADDRESS_IN_ANGLES, this.#text, index);
    if (address) {
      const [whole, url = ''] = address;
      this.#addBareLink(url, /^\w+:/.test(url) ? url : `mailto:${url}`);
      return index + whole.length;
    }
    const tag = matchAt(TAG, this.#text, index);
    if (!tag) return null;
    const [whole, isEnd, name] = tag;
    const next = index + whole.length;
    if (!name) return this.#add(LINE_BREAK, next);
    const kind = name.toLowerCase() as 'sub' | 'sup';
    if (!isEnd) return this.#openBracket(kind, escapeHtml(whole), next);
    const bracket = this.#takeOpen(kind);
    if (!bracket) return null;
    this.#wrap(bracket, kind);
    return next;
  }

  #wrap({ piece, firstRun }: Bracket, tag: string): void {
    this.#emphasis.resolve(firstRun, this.#isGrowing);
    this.#pieces[piece] = `<${tag}>`;
    this.#pieces.push(`</${tag}>`);
  }

  #takeUrl(scheme: string, index: number): number {
    const text = this.#text;
    const end = /[\w+.-]/.test(text.charAt(index - 1)) ? index : findUrlEnd(text, index);
    const url = text.slice(index, end);
    if (url.length <= scheme.length) return this.#add(scheme, index + scheme.length);
    if (this.#isGrowing && end === text.length) {
      const label = renderText(this.#bareLabel(url));
      return this.#add(renderUnfinishedLink(label, this.#context.settings), end);
    }
    this.#addBareLink(url, plainText(url));
    return end;
  }

  #addBareLink(text: string, address: string): void {
    this.#bareLinks.push({ piece: this.#pieces.length, text: renderText(text) });
    this.#pieces.push(renderLink(renderText(this.#bareLabel(text)), address, this.#context.settings, true));
  }

  #bareLabel(url: string): string {
    const site = this.#context.settings.richLinks && /^https?:/i.test(url) && URL.parse(plainText(url));
    return site ? siteName(site) : url;
  }

  #openBracket(kind: Bracket['kind'], html: string, next: number): number {
    this.#firstLinkBracket = Math.min(this.#firstLinkBracket, this.#brackets.length);
    this.#brackets.push({ kind, start: next, piece: this.#pieces.length, firstRun: this.#emphasis.length });
    this.#openCounts[kind] += 1;
    return this.#add(html, next);
  }

  /**
   * Removes and returns the innermost open bracket of these kinds. Brackets within it have no end, and are removed,
   * too.
   */
  #takeOpen(...kinds: Bracket['kind'][]): Bracket | null {
    if (kinds.every((kind) => this.#openCounts[kind] === 0)) return null;
    for (;;) {
      const bracket = this.#brackets.pop();
      if (!bracket) return null;
      this.#openCounts[bracket.kind] -= 1;
      if (kinds.includes(bracket.kind)) return bracket;
    }
  }

  #closeBracket(index: number): number | null {
    const bracket = this.#takeOpen('[', '![');
    if (!bracket || (bracket.kind === '[' && this.#brackets.length < this.#firstLinkBracket)) return null;
    const next = index + 1;
    const target = this.#readTarget(bracket, index);
    if (target) {
      const html = this.#renderTarget(bracket, this.#text.slice(bracket.start, index), target);
      return this.#add(html, target.end);
    }
    return this.#isGrowing ? this.#takeUnfinishedTarget(bracket, next) : null;
  }

  /** Returns the address after a text in brackets, or the one that is defined for it elsewhere. */
  #readTarget(bracket: Bracket, index: number): LinkTarget | null {
    const next = index + 1;
    if (this.#text[next] === '(') {
      const target = readLinkTarget(this.#text, next + 1);
      if (target && (target.title !== null || this.#canLeadTo(target.address, bracket))) return target;
    }
    const { definitions } = this.#context;
    if (definitions.size === 0 || index - bracket.start > LONGEST_LABEL) return null;
    const reference = matchAt(REFERENCE, this.#text, next);
    const label = reference?.[1] || this.#text.slice(bracket.start, index);
    const definition = definitions.get(linkLabel(label));
    return definition ? { ...definition, end: next + (reference?.[0].length ?? 0) } : null;
  }

  #canLeadTo(address: string, { kind, start }: Bracket): boolean {
    // Directly after a name, brackets are an index, and the parentheses after them a call:
    // `handlers[type](event.data)`.
    const isCall = kind === '[' && /[\w)\]]/.test(this.#text.charAt(start - 2));
    return isCall ? isAllowedLinkUrl(address) : looksLikeAddress(address);
  }

  #renderTarget(bracket: Bracket, source: string, { address, title }: LinkTarget): string {
    const text = this.#takePieces(bracket);
    if (bracket.kind === '![') return renderImage(text, address, title, this.#context.settings);
    this.#firstLinkBracket = this.#brackets.length;
    const number = CITATION.exec(source)?.[1];
    if (number && /^https?:/i.test(address) && isAllowedLinkUrl(address)) return renderCitation(number, address);
    return renderLink(text, address, this.#context.settings);
  }

  /** Removes the pieces from the bracket on, and returns their HTML without the bracket. */
  #takePieces({ piece, firstRun }: Bracket): string {
    this.#emphasis.resolve(firstRun);
    while ((this.#bareLinks.at(-1)?.piece ?? -1) > piece) {
      const link = this.#bareLinks.pop();
      if (link) this.#pieces[link.piece] = link.text;
    }
    return this.#pieces.splice(piece).slice(1).join('');
  }

  /** Hides an address that is still being written, but already shows its link. */
  #takeUnfinishedTarget(bracket: Bracket, next: number): number | null {
    const text = this.#text;
    const isAtEnd = next === text.length;
    if (!isAtEnd && (text[next] !== '(' || !isTargetUnfinished(text, next + 1))) return null;
    const address = text.slice(next + 1).trim();
    const isAddress = !isAtEnd && (this.#canLeadTo(address, bracket) || UNFINISHED_ADDRESS.test(address));
    if (bracket.kind === '![' || CITATION.test(text.slice(bracket.start, next - 1))) {
      this.#takePieces(bracket);
    } else if (isAddress) {
      this.#pieces.push(renderUnfinishedLink(this.#takePieces(bracket), this.#context.settings));
    } else {
      return null;
    }
    return text.length;
  }

  #closeBracketsAtEnd(): void {
    for (let bracket = this.#brackets.pop(); bracket; bracket = this.#brackets.pop()) {
      const { kind, start } = bracket;
      const rest = this.#text.slice(start);
      const isHeldBack = kind === '![' ? rest.length < LONGEST_UNFINISHED_IMAGE : UNFINISHED_CITATION.test(rest);
      if (kind === 'sub' || kind === 'sup') this.#wrap(bracket, kind);
      else if (isHeldBack) this.#takePieces(bracket);
    }
  }

  /** Whether the mark occurs in the rest of the text. */
  #occursAfter(mark: string, from: number): boolean {
    const last = this.#lastPlaces.get(mark) ?? this.#text.lastIndexOf(mark);
    this.#lastPlaces.set(mark, last);
    return last >= from;
  }
}

function renderCitation(number: string, address: string): string {
  return `<a class="md-citation" href="${escapeHtml(address)}" target="_blank" rel="noopener noreferrer">${number}</a>`;
}

function matchAt(pattern: RegExp, text: string, index: number): RegExpExecArray | null {
  pattern.lastIndex = index;
  return pattern.exec(text);
}
