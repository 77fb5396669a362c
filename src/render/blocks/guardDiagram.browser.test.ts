import { expect, test } from 'vitest';
import { guardDiagram } from './guardDiagram';
import { renderDiagram } from './renderDiagram';

test('a diagram loads only pictures from known addresses, and its links leave the window alone', async () => {
  const node = (name: string) => `${name}@{ img: "https://p.invalid/${name}.png", label: "${name}", w: 60, h: 60 }`;
  const svg = await renderDiagram(`flowchart LR\n${node('a')}\n${node('b')}\nclick a "https://l.invalid"`);
  const guarded = guardDiagram(svg, { has: (url) => url.endsWith('/a.png') });
  const { content } = Object.assign(document.createElement('template'), { innerHTML: guarded });
  const attributes = (selector: string, name: string) =>
    Array.from(content.querySelectorAll(selector), (element) => element.getAttribute(name));
  expect(attributes('image', 'href')).toEqual(['https://p.invalid/a.png']);
  expect(attributes('[role="button"]', 'data-image')).toEqual(['https://p.invalid/b.png']);
  expect(attributes('a', 'target')).toEqual(['_blank']);
});
