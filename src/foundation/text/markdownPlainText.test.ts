import { describe, expect, test } from 'vitest';
import { processorTimeOf } from '../processorTime.testing';
import {
  createStreamingPreviewBuffer,
  markdownPreview,
  markdownToPlainText,
  stripFencedCode,
  stripMarkdownForPreview,
} from './markdownPlainText';

describe('markdownToPlainText', () => {
  test.each([
    {
      rule: 'keeps the words of headings, bold items and links, and drops images',
      text: '## Plan\n\n- **First**\n[docs](https://a.example) ![chart](b.png)',
      plain: 'Plan First docs',
    },
    {
      rule: 'keeps code and drops its fence lines',
      text: 'See\n```js\nlet a;\n```\n~~old~~ `new`',
      plain: 'See let a; old new',
    },
    {
      rule: 'keeps names, sums and comparisons',
      text: 'my_own_name, __init__.py, 5 * 3 * 2, a<b and c>d, _so_ **it** is<br>',
      plain: 'my_own_name, __init__.py, 5 * 3 * 2, a<b and c>d, so it is',
    },
    {
      rule: 'flattens tables, quotes and rules',
      text: '> | a | b |\n|---|:-:|\n| 1 \\| 2 | 3<br>4 |\n\n---\nend',
      plain: 'a b 1 2 3 4 end',
    },
    {
      rule: 'drops the numbers of sources',
      text: 'Light rain.[1](https://a.example) Cold [[2]](https://b.example), in [2024](https://c.example) a[3]',
      plain: 'Light rain. Cold, in 2024 a[3]',
    },
    {
      rule: 'keeps the marks of code',
      text: 'COUNT(*) or SUM(*), src/__tests__/a.ts, src/*.ts or b/*.ts',
      plain: 'COUNT(*) or SUM(*), src/__tests__/a.ts, src/*.ts or b/*.ts',
    },
    { rule: 'keeps unclosed marks', text: 'a [b](c and 1 < 2, ![d', plain: 'a [b](c and 1 < 2, ![d' },
  ])('$rule', ({ text, plain }) => {
    expect(markdownToPlainText(text)).toBe(plain);
  });
});

test('markdownPreview cuts the plain text', () => {
  expect(markdownPreview('# One **two** three', 7)).toBe('One two…');
  // Reads as much as it needs if images take up the beginning.
  const picture = `![](https://example.org/${'x'.repeat(300)})`;
  expect(markdownPreview(`${`${picture}\n\n`.repeat(9)}One [two](${'x'.repeat(99)}) three`, 7)).toBe('One two…');
});

describe('stripFencedCode', () => {
  test.each([
    { rule: 'replaces a block with a blank line', text: 'see ```js\ncode\n```\nafter', kept: 'see \n \nafter' },
    { rule: 'drops everything after an unclosed block', text: 'see\r\n~~~\ncode', kept: 'see\n' },
    {
      rule: 'needs a closing fence as long as the opening one',
      text: '````\n```\n    ````\n```` x\n````',
      kept: '\n ',
    },
  ])('$rule', ({ text, kept }) => {
    expect(stripFencedCode(text)).toBe(kept);
  });
});

test('stripMarkdownForPreview keeps the marks of emphasis and inline code', () => {
  const text =
    '> **Bold** `code` at https://a.example/path?x and <b>tag</b>\u200b [link](x)\n```\ngone\n```\n| a |\n|---|';
  expect(stripMarkdownForPreview(text)).toBe('**Bold** `code` at and tag link a');
});

describe('createStreamingPreviewBuffer', () => {
  const cases = [
    { rule: 'keeps link text, drops nested targets', text: 'a [b c](x(y)z) `d`', clean: 'a b c  `d`' },
    { rule: 'drops the numbers of sources', text: 'rain.[1](u) [[2]](v), [3 d](w) e[4] f', clean: 'rain., 3 d  e4 f' },
    { rule: 'drops tags and images', text: 'x <b>y</b> ![alt](u) z', clean: 'x  y    z' },
    { rule: 'keeps a comparison and an exclamation', text: 'a <= b! c < d', clean: 'a <= b! c < d' },
    {
      rule: 'drops URLs up to the next space',
      text: 'see (https://a.example) and www.b.example now',
      clean: 'see  and  now',
    },
    { rule: 'drops a closed code block', text: 'a\n```js\nx = 1\n``\n```\nb', clean: 'a   b' },
    { rule: 'waits for the line break of a closing fence', text: 'a\n~~~\nx\n~~~', clean: 'a  ' },
    { rule: 'keeps a pair of fence characters', text: 'a ``b`` ~~c~~', clean: 'a ``b`` ~~c~~' },
    { rule: 'counts code points', text: '😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀😀', clean: '😀'.repeat(20) },
  ];

  test.each(cases)('$rule, wherever the stream is cut', ({ text, clean }) => {
    const characters = Array.from(text);
    for (let cut = 0; cut <= characters.length; cut += 1) {
      const buffer = createStreamingPreviewBuffer(20);
      buffer.append(characters.slice(0, cut).join(''));
      buffer.source();
      buffer.append(characters.slice(cut).join(''));
      expect(buffer.source()).toBe(Array.from(clean).slice(-20).join(''));
    }
  });

  test('stays empty with a limit of 0', () => {
    const buffer = createStreamingPreviewBuffer(0);
    buffer.append('text');
    expect(buffer.source()).toBe('');
  });
});

test.each(['[', '![', '`', '*', '_', '<', '|', '- ', '> ', '~', '\n', '[](', '-'])(
  'hostile text is cleaned quickly: %j',
  (piece) => {
    const text = `x${piece.repeat(100_000)}x`;
    const cost = processorTimeOf(() => {
      markdownToPlainText(text);
      stripMarkdownForPreview(text);
      createStreamingPreviewBuffer(4096).append(text);
    });
    // Usually well below 100. Quadratic time would be many seconds.
    expect(cost).toBeLessThan(2000);
  },
);
