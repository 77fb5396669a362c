import type { ComposerBlock } from '../../foundation/records/pastedBlock';

const GUESS_FROM_CHARS = 2000;

/**
 * The first pattern that matches the beginning of a text names its language. Prose, shell scripts and C must match
 * none, because a wrong name is worse than none.
 */
const LANGUAGE_PATTERNS: readonly [language: string, pattern: RegExp][] = [
  ['Text', /^(?:#!.*sh\b|<\?php\b)/],
  ['Markdown', /^```/m],
  ['HTML', /^<(?:(?:!DOCTYPE|html|div|span|head|body|script|style|link|meta)\b|(?:p|a|img) \w)/im],
  ['TypeScript', /\b(?:import|export)\s+(?:default\s+)?(?:function|class|const|let|type|interface)\b/],
  ['JavaScript', /\b(?:const|let|var)\s+\w+\s*=\s*(?:require\(|=>|function\b)/],
  // Not PHP, whose parameters begin with "$".
  ['JavaScript', /\bfunction\s+\w+\s*\([^$\n]*\)\s*\{/],
  ['Python', /\bdef\s+\w+\s*\(.*\)\s*(?:->\s*\w+\s*)?:/],
  ['Python', /\bclass\s+\w+(?:\(.*\))?\s*:\s*$/m],
  ['JavaScript', /\bimport\s+\w+\s+from\s+"/],
  ['Go', /\bfunc\s+(?:\(\w+\s+\*?\w+\)\s+)?\w+\(/],
  ['Java', /\b(?:public|private|protected)\s+(?:static\s+)?(?:void|int|String|boolean)\s+\w+\s*\(/],
  // In C, the type of a field comes first.
  ['Rust', /\bstruct\s+\w+\s*\{\s*(?:pub\s+)?\w+:/],
  ['Rust', /\bfn\s+\w+\s*\(/],
  ['JSON', /^\s*\{[\s\S]*"\w+":\s/],
  // A key with others below it.
  ['YAML', /^[\w.-]+:[ \t]*\n[ \t]*(?: |- )[\w.-]+:\s/m],
  // In capitals, a statement may have several lines.
  ['SQL', /^(?:SELECT\s[^;]*\sFROM|INSERT\s+INTO|UPDATE\s[^;]*\sSET|DELETE\s+FROM)\s/m],
  ['SQL', /^(?:select\s.*\sfrom|insert\s+into|update\s.*\sset|delete\s+from)\s/m],
  ['SQL', /^(?:create|alter|drop)\s(?:.*\s)?(?:table|index|view|function|trigger|type|database|schema)\s/im],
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
