import MarkdownIt from 'markdown-it';
import { renderMarkdown } from '../../src/render/markdown/renderMarkdown';

export interface Example {
  number: number;
  markdown: string;
}

// As this app reads them: line breaks count, and HTML is text.
const reference = new MarkdownIt('commonmark', { html: false, breaks: true });

/** What the reference reads otherwise and replies are better without, by the numbers of CommonMark 0.31. */
const UNWANTED = [
  // Brackets are a link only around what looks like an address: `handlers[i](event)`.
  ...[200, 203, 204, 485, 486, 487, 492, 495, 496, 498, 499, 500, 502, 503, 504, 520, 522, 524, 567, 580],
  // Only web pages and mail addresses are opened, and they need no angle brackets.
  ...[596, 598, 599, 601, 602, 603, 608, 611],
  // Sentences before a line of dashes are no title, and 5*6*78 is a product.
  ...[95, 356],
  // Bold words may end next to a quotation mark, and a fence may stand anywhere.
  ...[134, 380],
  // What stands below an item without indentation is no part of it.
  ...[290, 293],
  // Text below a title in an item is a paragraph.
  300,
  // Two spaces are enough within a numbered step, and a space that does not break is one.
  ...[297, 353],
  // A paragraph that would be empty.
  ...[484, 581],
];

/** How many examples have the structure of the reference, and those that should have it. */
export function compareExamples(examples: Example[]) {
  const different = examples.flatMap((example) => {
    const own = outline(renderMarkdown(example.markdown, { unwrapOuterMarkdownFence: false }));
    const expected = outline(reference.render(example.markdown));
    return own === expected ? [] : [{ ...example, own, expected }];
  });
  return {
    equalCount: examples.length - different.length,
    faults: different.filter(({ number }) => !UNWANTED.includes(number)),
  };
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
