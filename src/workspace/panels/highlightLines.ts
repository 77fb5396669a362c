import { highlightCode } from '../../render/markdown/code/highlightCode';
import { plainCode } from '../../render/markdown/code/plainCode';

/** Returns the highlighted HTML of each line. A token that spans several lines is opened again in each of them. */
export function highlightLines(code: string, language: string): string[] {
  let openToken = '';
  return highlightCode(plainCode(code), language)
    .split('\n')
    .map((piece) => {
      const line = openToken + piece;
      const opening = line.lastIndexOf('<span');
      openToken = opening > line.lastIndexOf('</span>') ? line.slice(opening, line.indexOf('>', opening) + 1) : '';
      return openToken ? `${line}</span>` : line;
    });
}
