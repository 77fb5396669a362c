import MarkdownIt from 'markdown-it';
import { renderMarkdown } from '../../src/render/markdown/renderMarkdown';

export interface Example {
  number: number;
  markdown: string;
}

// As this app reads them: line breaks count, and HTML is text.
const reference = new MarkdownIt('commonmark', { html: false, breaks: true });

/** The examples whose structure differs from the reference, with both. */
export function findDifferences(examples: Example[]): (Example & { own: string; expected: string })[] {
  return examples.flatMap((example) => {
    const own = outline(renderMarkdown(example.markdown, { unwrapOuterMarkdownFence: false }));
    const expected = outline(reference.render(example.markdown));
    return own === expected ? [] : [{ ...example, own, expected }];
  });
}

/** Elements and texts without what only this app adds, and without links that lead nowhere in it. */
function outline(html: string): string {
  const { content } = Object.assign(document.createElement('template'), { innerHTML: html });
  for (const added of content.querySelectorAll('.code-header, .code-fade, .code-expand-bar')) added.remove();
  for (const code of content.querySelectorAll('pre > code')) code.replaceChildren(code.textContent);
  for (const image of content.querySelectorAll('img')) image.replaceWith(image.alt);
  for (const link of content.querySelectorAll('a')) {
    if (!/^(?:https?|mailto):/i.test(link.getAttribute('href') ?? '')) link.replaceWith(...link.childNodes);
  }
  content.normalize();
  return Array.from(content.childNodes, describe).join('');
}

function describe(node: Node): string {
  if (!(node instanceof Element)) {
    const text = node.textContent ?? '';
    return node.parentElement?.closest('pre') ? text.trimEnd() : text.replace(/\s+/g, ' ').trim();
  }
  const start = node.getAttribute('start');
  const address = node instanceof HTMLAnchorElement && decodeURIComponent(node.href);
  const name = [node.localName, start, address].filter(Boolean).join(' ');
  return `<${name}>${Array.from(node.childNodes, describe).join('')}</>`;
}
