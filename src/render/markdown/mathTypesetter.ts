import type katex from 'katex';
import { useSyncExternalStore } from 'react';
import { escapeHtml } from './escapeHtml';

type MathTypesetter = typeof katex;

// Above this length a text between math delimiters is no formula, and typesetting it would stop the page.
const LONGEST_FORMULA = 5000;

let typesetter: MathTypesetter | null = null;
const waiting = new Set<() => void>();

const loading: Promise<MathTypesetter | null> = Promise.all([import('katex'), import('katex/dist/katex.min.css')]).then(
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
  if (typesetter && source.length <= LONGEST_FORMULA) {
    try {
      return typesetter.renderToString(source, {
        displayMode: display,
        throwOnError: false,
        strict: false,
        trust: false,
        // Half a formula is an error too, and while a reply streams it would flash in red.
        errorColor: 'currentColor',
        // In em: no formula grows far beyond the column or over the page.
        maxSize: 20,
      });
    } catch {
      // Nesting that is too deep for the typesetter, for example.
    }
  }
  return `<span class="${display ? 'math-block-raw' : 'math-inline-raw'}">${escapeHtml(source)}</span>`;
}
