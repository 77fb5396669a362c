import type { ComposerBlock } from '../../foundation/records/pastedBlock';

const GUESS_FROM_CHARS = 2000;

/** The first pattern that matches the beginning of a text names its language. */
const LANGUAGE_PATTERNS: readonly [language: string, pattern: RegExp][] = [
  ['HTML', /^<(?:(?:!DOCTYPE|html|div|span|head|body|script|style|link|meta)\b|(?:p|a|img) \w)/im],
  ['TypeScript', /\b(?:import|export)\s+(?:default\s+)?(?:function|class|const|let|type|interface)\b/],
  ['JavaScript', /\b(?:const|let|var)\s+\w+\s*=\s*(?:require\(|=>|function\b)/],
  ['JavaScript', /\bfunction\s+\w+\s*\(.*\)\s*\{/],
  ['Python', /\bdef\s+\w+\s*\(.*\)\s*(?:->\s*\w+\s*)?:/],
  ['Python', /\bclass\s+\w+(?:\(.*\))?\s*:/],
  ['JavaScript', /\bimport\s+\w+\s+from\s+"/],
  ['Go', /\bfunc\s+(?:\(\w+\s+\*?\w+\)\s+)?\w+\(/],
  ['Java', /\b(?:public|private|protected)\s+(?:static\s+)?(?:void|int|String|boolean)\s+\w+\s*\(/],
  ['Rust', /\bstruct\s+\w+\s*\{/],
  ['Rust', /\bfn\s+\w+\s*\(/],
  ['JSON', /^\s*\{[\s\S]*"\w+":\s/],
  ['YAML', /^---\s*\n[\s\S]*^---/m],
  ['YAML', /^\s*(?:#\s\w|-\s\w.*:\s)/m],
  ['SQL', /^(?:SELECT|INSERT|UPDATE|DELETE|CREATE|ALTER|DROP)\s/im],
  ['Markdown', /^\s*```/],
];

export function createPastedBlock(text: string): ComposerBlock {
  return { id: newComposerBlockId('paste'), text, ...countText(text), language: guessPastedLanguage(text) };
}

export function newComposerBlockId(kind: 'paste' | 'quote'): string {
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  return `${kind}-${Date.now()}-${random}`;
}

export function countText(text: string): Pick<ComposerBlock, 'lineCount' | 'charCount'> {
  return { lineCount: text.split('\n').length, charCount: text.length };
}

export function guessPastedLanguage(text: string): string {
  const beginning = text.slice(0, GUESS_FROM_CHARS);
  return LANGUAGE_PATTERNS.find(([, pattern]) => pattern.test(beginning))?.[0] ?? 'Text';
}
