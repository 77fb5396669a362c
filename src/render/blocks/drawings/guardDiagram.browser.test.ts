/*
 * Passes a small SVG with a linked and a free image through `guardDiagram`, and checks the markup
 * that comes back.
 */
import { expect, test } from 'vitest';
import { guardDiagram } from './guardDiagram';

test('a diagram loads only images from known URLs, and its links do not open in the same window', () => {
  const image = (name: string) =>
    `<image href="https://p.invalid/${name}.png" x="-30" y="-42" width="60" height="60"/>`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg"><a href="https://l.invalid">${image('a')}</a>${image('b')}</svg>`;
  // Only image `a` counts as known, so `b` must be replaced by a button that keeps its URL.
  const guarded = guardDiagram(svg, { has: (url) => url.endsWith('/a.png') });
  // The content of a template is inert, so parsing the result here requests no image.
  const { content } = Object.assign(document.createElement('template'), { innerHTML: guarded });
  const attributes = (selector: string, name: string) =>
    Array.from(content.querySelectorAll(selector), (element) => element.getAttribute(name));
  expect(attributes('image', 'href')).toEqual(['https://p.invalid/a.png']);
  expect(attributes('[role="button"]', 'data-image')).toEqual(['https://p.invalid/b.png']);
  expect(attributes('a', 'target')).toEqual(['_blank']);
});
