import { escapeHtml } from '../../markdown/escapeHtml';

const REFLOW_MIN_LENGTH = 200;
const REFLOW_MIN_LINE_LENGTH = 150;

const WORDS: [className: string, words: string][] = [
  ['hl-ke', 'error|Error|ERROR|fail|FAIL|failed|FAILED'],
  ['hl-kw', 'warning|Warning|WARNING|warn|WARN'],
  ['hl-ks', 'success|Success|SUCCESS|ok|OK|pass|PASS|passed|PASSED|done|Done|DONE'],
];

/**
 * Returns the HTML of a tool's output, in which paths, strings, numbers and words such as "error" are highlighted. The
 * output of a failed call stays plain.
 */
export function highlightToolOutput(text: string, isError: boolean): string {
  if (isError) return escapeOutput(text);
  let html = escapeOutput(reflowToolOutput(text))
    .replace(/^(\$ )(.+)$/gm, '<span class="hl-pr">$1</span><span class="hl-cm">$2</span>')
    .replace(/(?<![\w@.-])(?:\.{0,2}\/)?(?:[\w@.-]+\/)+[\w.-]+(?!\w)/g, '<span class="hl-fp">$&</span>')
    .replace(/&quot;.*?&quot;/g, '<span class="hl-qt">$&</span>')
    .replace(/&#x27;.*?&#x27;/g, '<span class="hl-qt">$&</span>');
  for (const [className, words] of WORDS) {
    html = html.replace(new RegExp(`\\b(?:${words})\\b`, 'g'), `<span class="${className}">$&</span>`);
  }
  return html.replace(
    /\b\d+(?:\.\d+)?(?=\b|\s*(?:KB|MB|GB|ms|s|packages?|files?|lines?)\b)/g,
    '<span class="hl-nm">$&</span>',
  );
}

function escapeOutput(text: string): string {
  return escapeHtml(text).replaceAll("'", '&#x27;');
}

/** Breaks output that consists of long lines, such as minified code, into shorter ones. */
export function reflowToolOutput(text: string): string {
  const lineCount = text.split('\n').length;
  if (text.length < REFLOW_MIN_LENGTH || text.length / lineCount < REFLOW_MIN_LINE_LENGTH) return text;
  return text
    .replace(/(?<!\s)\s+(?=(?:type|func|package|import|struct|interface|const|var|def|class)\s)/g, '\n')
    .replace(/(?<=\S)\s+(?=(?:\/\/|#)\s)/g, '\n')
    .replace(/([{}])\s+/g, '$1\n')
    .replace(/(?=Lines?:\s)/g, '\n');
}
