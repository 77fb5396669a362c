import type katex from 'katex';
import { useSyncExternalStore } from 'react';
import { escapeHtml } from './escapeHtml';

type MathTypesetter = typeof katex;

// Above this length a text between math delimiters is no formula, and typesetting it would stop the page.
const LONGEST_FORMULA = 5000;

let typesetter: MathTypesetter | null = null;
const waiting = new Set<() => void>();

const loading: Promise<MathTypesetter | null> = Promise.all([
  import('katex'),
  // Pages that are written outside of a browser bring styles of their own.
  typeof document === 'undefined' ? null : import('katex/dist/katex.min.css'),
  // Adds chemical formulas to it.
  import('katex/contrib/mhchem'),
]).then(
  ([module]) => {
    typesetter = module.default;
    for (const notify of waiting) notify();
    waiting.clear();
    return typesetter;
  },
  // Formulas then stay as they were written.
  () => null,
);

/** The load begins with this module, once for the life of the page. */
export function loadMathTypesetter(): Promise<MathTypesetter | null> {
  return loading;
}

/** Turns true once formulas can be typeset, and draws the view again at that moment. */
export function useMathTypesetterReady(): boolean {
  return useSyncExternalStore(subscribe, isReady, isReady);
}

function subscribe(notify: () => void): () => void {
  waiting.add(notify);
  return () => waiting.delete(notify);
}

function isReady(): boolean {
  return typesetter !== null;
}

/** The HTML of one formula, or its escaped source while the typesetter is missing. */
export function renderMath(source: string, display: boolean): string {
  return typeset(source, display, false) ?? renderRawMath(source, display);
}

function renderRawMath(source: string, display: boolean): string {
  return `<span class="${display ? 'math-block-raw' : 'math-inline-raw'}">${escapeHtml(source)}</span>`;
}

function typeset(source: string, display: boolean, throwOnError: boolean): string | null {
  if (!typesetter || source.length > LONGEST_FORMULA) return null;
  try {
    return typesetter.renderToString(source, {
      displayMode: display,
      throwOnError,
      strict: false,
      trust: false,
      errorColor: 'currentColor',
      // In em: no formula grows far beyond the column or over the page.
      maxSize: 20,
    });
  } catch {
    // Nesting that is too deep for the typesetter, for example.
    return null;
  }
}

/** The latest drawings of formulas that are being written, the newest first. */
const drawings: { source: string; display: boolean; html: string }[] = [];
const MOST_DRAWINGS = 20;
// It is drawn anew with every sign.
const LONGEST_GROWING_FORMULA = 1000;
const DEEPEST_GROUP = 50;

/** A formula whose end is still to come. While its last sign makes no sense yet, it keeps its last drawing. */
export function renderGrowingMath(source: string, display: boolean): string {
  if (source === '') return '';
  if (!typesetter) return renderRawMath(source, display);
  const html = typesetOpen(source, display);
  if (!html) {
    const last = drawings.find((drawing) => drawing.display === display && source.startsWith(drawing.source));
    // A formula that will never get its end may not have been drawn before.
    return last?.html ?? typesetOpen(source.replace(/\\?[a-zA-Z]*$/, ''), display) ?? '';
  }
  drawings.unshift({ source, display, html });
  drawings.length = Math.min(drawings.length, MOST_DRAWINGS);
  return html;
}

function typesetOpen(source: string, display: boolean): string | null {
  const closed = source.length <= LONGEST_GROWING_FORMULA ? closeFormula(source) : null;
  return closed && typeset(closed, display, true);
}

/** Adds the ends of groups and environments that are open; null when there are too many for a formula. */
function closeFormula(source: string): string | null {
  const open: string[] = [];
  for (const [sign, begun] of source.matchAll(
    /\\begin\{([a-z]+\*?)\}|\\end\{[a-z]+\*?\}|\\left(?![a-z])|\\right(?![a-z])|\\.|[{}]/g,
  )) {
    if (begun) open.push(`\\end{${begun}}`);
    else if (sign === '{') open.push('}');
    else if (sign === '\\left') open.push('\\right.');
    else if (sign === '}' || sign === '\\right' || sign.startsWith('\\end{')) open.pop();
  }
  return open.length > DEEPEST_GROUP ? null : source + open.reverse().join('');
}
