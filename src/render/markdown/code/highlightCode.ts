import { escapeCode } from './escapeCode';
import { SYNTAX_RULES, type SyntaxClass, type SyntaxRule } from './syntaxRules';

/**
 * Sentinel: follows the code while it is scanned, and ends every string and comment of every language. If a match
 * reaches into it, the string or comment isn't closed, and its rule is dropped. Otherwise each of thousands of unclosed
 * comments would be searched to the end of the code.
 */
const CLOSES_EVERYTHING = '\n\0":"""\'\'\'`*/-->]]-}\n=end\nX;';

/** Returns escaped HTML in which each token of the language is in a span with the class `hl-<kind>`. */
export function highlightCode(code: string, language: string): string {
  let scanner = compileSyntaxRules(language);
  if (!scanner) return escapeCode(code);

  const text = code + CLOSES_EVERYTHING;
  let html = '';
  let position = 0;
  let searchFrom = 0;
  for (;;) {
    scanner.pattern.lastIndex = searchFrom;
    const match = scanner.pattern.exec(text);
    if (!match || match.index >= code.length) return html + escapeCode(code.slice(position));

    const [token] = match;
    const ruleIndex = match.indexOf(token, 1) - 1;
    const end = match.index + token.length;
    if (end > code.length) {
      scanner = scanner.without(ruleIndex);
      searchFrom = match.index;
      continue;
    }
    html += escapeCode(code.slice(position, match.index)) + escapeCode(token, `hl-${scanner.classes[ruleIndex]}`);
    position = end;
    searchFrom = end;
  }
}

interface SyntaxScanner {
  /** One group for each rule. */
  pattern: RegExp;
  classes: SyntaxClass[];
  without(ruleIndex: number): SyntaxScanner;
}

const scanners = new Map<string, SyntaxScanner>();

export function compileSyntaxRules(language: string): SyntaxScanner | null {
  const name = language.toLowerCase();
  const cached = scanners.get(name);
  if (cached) return cached;
  const rules = SYNTAX_RULES.get(name);
  if (!rules) return null;
  const scanner = createScanner(rules);
  scanners.set(name, scanner);
  return scanner;
}

function createScanner(rules: readonly SyntaxRule[]): SyntaxScanner {
  const shorterScanners: SyntaxScanner[] = [];
  return {
    pattern: new RegExp(rules.map((rule) => `(${rule.pattern})`).join('|'), 'gm'),
    classes: rules.map((rule) => rule.cls),
    without(ruleIndex) {
      shorterScanners[ruleIndex] ??= createScanner(rules.toSpliced(ruleIndex, 1));
      return shorterScanners[ruleIndex];
    },
  };
}
