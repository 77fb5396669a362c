import MarkdownIt from 'markdown-it';
import { renderMarkdown } from '../../src/render/markdown/renderMarkdown';

export interface Example {
  number: number;
  markdown: string;
}

// Configured like this app: line breaks are kept, and HTML is shown as text.
const reference = new MarkdownIt('commonmark', { html: false, breaks: true });

/**
 * Examples that this app reads differently on purpose, because replies look better this way. Numbered as in CommonMark
 * 0.31.
 */
const UNWANTED = [
  // A link needs a target that looks like a URL: `handlers[i](event)` isn't a link.
  ...[200, 203, 204, 485, 486, 487, 492, 495, 496, 498, 499, 500, 502, 503, 504, 520, 522, 524, 567, 580],
  // The app opens only web pages and e-mail addresses, and finds them without angle brackets.
  ...[596, 598, 599, 601, 602, 603, 608, 611],
  // Sentences above a line of dashes aren't a heading, and 5*6*78 is a product.
  ...[95, 356],
  // Bold text may end next to a quotation mark, and a code fence may be indented by any amount.
  ...[134, 380],
  // Text below a list item belongs to the item only if it is indented.
  ...[290, 293],
  // Text below a heading in a list item is a paragraph.
  300,
  // Two spaces are enough to indent text in a numbered item, and a non-breaking space counts as a space.
  ...[297, 353],
  // These would be empty paragraphs.
  ...[484, 581],
];

/** Returns how many examples have the structure of the reference, and those that should have it but don't. */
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

/** Returns the elements and texts without what only this app adds, and without links that the app doesn't open. */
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
