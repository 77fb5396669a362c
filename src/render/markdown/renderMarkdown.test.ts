/*
 * Feeds Markdown to `renderMarkdown` and `renderMarkdownDocument` and compares the HTML that comes
 * back. Most cases are rows of text and expected result, and go through `render`, which strips
 * icons and shared link attributes, or through `outline`, which strips further down to bare
 * elements. Tests of growing text either cut a text at many lengths, or hand each returned
 * document back in with the next, longer text. The last tests use very long inputs to check
 * division into elements, the fallback to plain text and the running time.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { processorTimeOf } from '../../foundation/processorTime.testing';
import { escapeHtml } from './escapeHtml';
import { completeMarkdownOptions, type MarkdownRenderOptions } from './markdownOptions';
import { loadMathTypesetter } from './mathTypesetter';
import { type MarkdownDocument, renderMarkdown, renderMarkdownDocument } from './renderMarkdown';
import { REPLY_SAMPLES } from './replySamples.testing';

// Vitest hoists this call above the imports, so the renderer gets the fake as well. The fake puts
// the escaped formula in braces, so an expected `{a_1 &lt; b}` shows exactly which characters were
// taken as a formula, without depending on KaTeX's own markup.
vi.mock('katex', () => ({ default: { renderToString: (formula: string) => `{${escapeHtml(formula)}}` } }));

// Rendering is synchronous but loading the typesetter is not, so it has to be awaited before the
// first formula is rendered.
beforeAll(async () => {
  await loadMathTypesetter();
});

/** Returns the HTML without icons and without the attributes that all links share. */
function render(text: string, options?: MarkdownRenderOptions): string {
  // The second pattern must match the `attributes` string in `renderLink` character for character,
  // including their order. If that string changes, the attributes stay in the HTML and the exact
  // comparisons of links fail.
  return renderMarkdown(text, options)
    .replace(/<svg.*?<\/svg>/g, '')
    .replace(/ target="_blank" rel="noopener noreferrer"/g, '');
}

/** Returns the elements without attributes, and the text as users read it. */
function outline(text: string): string {
  // The order matters. Wrappers go first, which leaves the `</div>` after a table without its
  // opening tag until a later step removes it. Attributes go next, except a numeric `start` or
  // `value`, so `<ol dir="rtl" start="3">` becomes `<ol start="3">`. Entities are decoded last,
  // because a `<` from the text would otherwise be stripped as a tag.
  return render(text)
    .replace(/<div class="code-header">.*?<\/div><\/div>|<\/?(?:thead|tbody|div class="md-table[^>]*|span[^>]*)>/g, '')
    .replace(/<(\w+)(?:[^>]*?( (?:start|value)="\d+"))?[^>]*>/g, '<$1$2>')
    .replace(/<\/table><\/div>/g, '</table>')
    .replace(/\n(?=<(?!\/))/g, '')
    .replace(/ <br>/g, '<br>')
    .replace(/&quot;/g, '"')
    .replace(/&lt;/g, '<')
    .replace(/&gt;/g, '>');
}

test.each(REPLY_SAMPLES)('$what', ({ text, html }) => {
  expect(outline(text)).toBe(html);
});

describe('blocks', () => {
  // A line break within a paragraph becomes ` <br>`. A different marker starts a new list, even
  // without a blank line between `- a` and `* b`, and `1)` does not continue `4.`. Seven `#` or an
  // eleven-digit number are plain text.
  test.each([
    ['', ''],
    ['\n \n', ''],
    ['# A\n####### B\n#tag', '<h1>A</h1>\n<p>####### B <br>#tag</p>'],
    ['one\r\ntwo\n\n---', '<p>one <br>two</p>\n<hr>'],
    ['> a\n>\n> b', '<blockquote><p>a</p><p>b</p></blockquote>'],
    ['- a\n* b\n\n+ c', '<ul><li>a</li></ul>\n<ul><li>b</li></ul>\n<ul><li>c</li></ul>'],
    ['3. c\n4. d\n\n1) a', '<ol start="3"><li>c</li><li>d</li></ol>\n<ol><li>a</li></ol>'],
    ['12345678901. no list', '<p>12345678901. no list</p>'],
    ['- [X](https://x.example)', '<ul><li><a href="https://x.example">X</a></li></ul>'],
    ['😀 𝒳 **👩‍👩‍👧**', '<p>😀 𝒳 <strong>👩‍👩‍👧</strong></p>'],
    ['```npm i``` installs it\nall', '<p><code>npm i</code> installs it <br>all</p>'],
  ])('%j', (text, html) => {
    expect(render(text)).toEqual(html);
  });

  test('only its own box marks a task as done', () => {
    const html = render('- [x] a\n- [ ] b [x]');
    expect(html.match(/<input[^>]*>/g)).toEqual([
      '<input type="checkbox" disabled checked>',
      '<input type="checkbox" disabled>',
    ]);
  });
});

describe('right-to-left text', () => {
  // The direction does not simply follow the first letters: the paragraph that starts with `npm`
  // JavaScript is still right-to-left, while the English one after it gets no `dir`. In a list or
  // table, a text wholly in the other direction is isolated with `<bdi>`, but the mixed item
  // `שלום! (hello)` is not.
  test.each([
    ['שלום\n\n- [x] שלום', /^<p dir="rtl">.*<ul dir="rtl" class="task-list">/s],
    ['שלום\n\n`npm` JavaScript היא שפה.\n\nThis sentence is in English.', /<p dir="rtl"><code>.*<p>This/s],
    ['- Hello!\n- שלום!\n- שלום! (hello)', '<li>Hello!</li><li><bdi>שלום!</bdi></li><li>שלום! (hello)</li>'],
    ['| עברית | אנגלית |\n|---|---|\n| שלום! | Hello! |', /dir="rtl".*<td align="left">שלום!<.*><bdi>Hello!<\/bdi></],
    ['`["א", "ב"]`', '<code>[&quot;<span dir="rtl">א</span>&quot;, &quot;<span dir="rtl">ב</span>&quot;]</code>'],
    ['```js\n// צה"ל (ו-DNA שלו)\n```', '// </span><span class="hl-comment" dir="rtl">צה&quot;ל (ו-DNA שלו)</span>'],
  ])('%j', (text, html) => {
    // `toMatch` looks for a string as a substring, so the expected values can be fragments of the
    // HTML.
    expect(render(text)).toMatch(html);
  });
});

describe('tables', () => {
  // Returns one array per row, with each cell as the first letter of its alignment and its HTML,
  // so a centred `a` is `c:a`. A cell without an `align` attribute would be missing from the
  // result.
  const rows = (text: string, options?: MarkdownRenderOptions) =>
    Array.from(render(text, options).matchAll(/<tr>(.*?)<\/tr>/g), ([, cells]) =>
      Array.from(
        (cells ?? '').matchAll(/<t[hd][^>]*align="(.)\w+">(.*?)<\/t/g),
        ([, align, cell]) => `${align}:${cell}`,
      ),
    );

  // A cell beyond the header's columns is kept and aligned left. A delimiter row alone makes a
  // table with just a header, and two lines between pipes are a table even without a delimiter
  // row.
  test.each([
    [
      '| a | b | c |\n|:-:|--:|---|\n| 1 | 2 | 3 | 4 |',
      [
        ['c:a', 'r:b', 'l:c'],
        ['c:1', 'r:2', 'l:3', 'l:4'],
      ],
    ],
    ['| a |\n|---|', [['l:a']]],
    ['| a |\n| 7 |', [['l:a'], ['l:7']]],
  ])('%j', (text, cells) => {
    expect(rows(text)).toEqual(cells);
  });

  test('a single line between pipes is text, and is held back only at the end of a growing text', () => {
    // Despite its name, the option affects more than links: it marks the text as still growing.
    // After `| a |` the next line may turn it into a table, so nothing is shown until a blank line
    // settles that it is a paragraph.
    const growing = { deferTrailingBareLinks: true };
    expect(render('| a |')).toBe('<p>| a |</p>');
    expect(render('| a |\n', growing)).toBe('');
    expect(render('| a |\n\nb', growing)).toBe('<p>| a |</p>\n<p>b</p>');
    expect(rows('| a |\n|---|\n| 1', growing)).toEqual([['l:a'], ['l:1']]);
  });
});

describe('text in a line', () => {
  test.each([
    ['<b>&amp;</b> & "q"', '&lt;b&gt;&amp;&lt;/b&gt; &amp; &quot;q&quot;'],
    [
      '**a *b*** ***c*** ~~d~~ `*e*`',
      '<strong>a <em>b</em></strong> <em><strong>c</strong></em> <del>d</del> <code>*e*</code>',
    ],
    ['***a** b*', '<em><strong>a</strong> b</em>'],
    ['2 * 3 * 4, 2*3*4, 2**3**2', '2 * 3 * 4, 2*3*4, 2**3**2'],
    ['from $5 to $10, $5-$6, $20 (20$) and 5 $', 'from $5 to $10, $5-$6, $20 (20$) and 5 $'],
    ['$a_1 < b$ and \\(c*d*e\\) and $$f$$', '{a_1 &lt; b} and {c*d*e} and {f}'],
    ['$PATH in `~/.rc` and $HOME', '$PATH in <code>~/.rc</code> and $HOME'],
    [
      '[**t** `c`](https://a.example/*x*?p=$q$&r=~~s~~)',
      '<a href="https://a.example/*x*?p=$q$&amp;r=~~s~~"><strong>t</strong> <code>c</code></a>',
    ],
    [
      '[a](https://a.example/b_(c)) [d](https://a.example "title")',
      '<a href="https://a.example/b_(c)">a</a> <a href="https://a.example">d</a>',
    ],
    ['[a](file:///etc) [b](mailto:x@a.example) [c](/d)', 'a <a href="mailto:x@a.example">b</a> c'],
    ['$E[X](t)$', '{E[X](t)}'],
    [
      '[1](https://a.example)[[23]](https://b.example)',
      '<a class="md-citation" href="https://a.example">1</a><a class="md-citation" href="https://b.example">23</a>',
    ],
    ['(see https://a.example/b_(c).)', '(see <a href="https://a.example/b_(c)">https://a.example/b_(c)</a>.)'],
    [
      '**HTTPS://a.example**是, xhttps://b.example',
      '<strong><a href="HTTPS://a.example">HTTPS://a.example</a></strong>是, xhttps://b.example',
    ],
    ['看https://a.example，好', '看<a href="https://a.example">https://a.example</a>，好'],
  ])('%s', (text, html) => {
    expect(render(text)).toBe(`<p>${html}</p>`);
  });

  test('a URL at the end of a growing text is not a link yet', () => {
    // The next piece could extend an address at the very end, so it stays text for now. A full
    // stop or a line break after it is enough to make it a link.
    const options = { deferTrailingBareLinks: true };
    expect(render('https://a.example', options)).toBe('<p>https://a.example</p>');
    expect(render('https://a.example.', options)).toContain('<a ');
    expect(render('https://a.example\nb', options)).toContain('<a ');
  });

  test('images are shown, held back or replaced depending on the settings', () => {
    const image = '![a \\] b](https://i.example/x.png#width=50)';
    // `has` accepts the address without its fragment, so the image is shown only if `#width=50` is
    // removed before the lookup. The fragment is also absent from `src`, but remains in the link
    // that replaces the image when remote images are off.
    const knownAddresses = { has: (url: string) => url === 'https://i.example/x.png', hasHost: () => false };
    expect(render(image, { knownAddresses })).toBe(
      '<p><img class="md-image" src="https://i.example/x.png" alt="a ] b" loading="lazy" referrerpolicy="no-referrer" style="width:80px"></p>',
    );
    // An image from an unknown address becomes a button that carries the address in `data-image`.
    // There is no `src`, so the browser requests nothing.
    expect(render(image)).toBe(
      '<p><button type="button" class="md-held-image" data-image="https://i.example/x.png" title="https://i.example/x.png"><span>a ] b</span><span class="md-held-image-host">i.example</span></button></p>',
    );
    expect(render(image, { allowRemoteImages: false })).toBe(
      '<p><a href="https://i.example/x.png#width=50">a ] b</a></p>',
    );
    expect(render('![a](blob:x)')).toBe('<p>a</p>');
    expect(render('![a](blob:x)', { allowLocalImages: true })).toContain('src="blob:x"');
    expect(render(`[${image}](https://b.example)`, { knownAddresses })).toMatch(/<a [^>]*><img [^>]*><\/a>/);
  });

  test('a rich link shows the site, and its icon only from a known host', () => {
    const text = 'https://www.a.example:8080/x and [t](http://b.example)';
    expect(render(text, { richLinks: true })).not.toContain('<img');
    const options = { richLinks: true, allowRemoteLinkIcons: true };
    // The name of an unknown host may contain private text.
    expect(render(text, options)).not.toContain('<img');
    const knownAddresses = { has: () => false, hasHost: (host: string) => host === 'www.a.example:8080' };
    const html = render(text, { ...options, knownAddresses });
    expect(html.match(/src="[^"]*"/g)).toEqual(['src="https://www.a.example:8080/favicon.ico"']);
    expect(html.match(/md-link-label">[^<]*/g)).toEqual(['md-link-label">a.example:8080', 'md-link-label">t']);
  });
});

describe('code and formulas', () => {
  // Returns language and code for each block. Spans added by syntax highlighting stay in the code,
  // which is why some cases below use `stringContaining`.
  const codeOf = (text: string, options?: MarkdownRenderOptions) =>
    Array.from(
      render(text, options).matchAll(
        /data-lang="(.*?)"[\s\S]*?<code><span class="code-part">([\s\S]*?)<\/span><\/code>/g,
      ),
      ([, lang, code]) => [lang, code],
    );

  // Only the line break directly before the closing fence is dropped, so the empty line in the
  // first case leaves `  a\n`. An unclosed fence runs to the end of the text, and a fence without
  // a language counts as `text`. A fence of four backticks can hold one of three. In the fifth
  // case the `markdown` fence is itself rendered as Markdown, so just the inner `js` block is
  // found.
  test.each([
    ['```js title=x\n  a\n\n```\nb', [['js', '  a\n']]],
    ['~~~\na', [['text', 'a']]],
    ['b\n````md\n```js\na\n```\n````', [['md', expect.stringContaining('js')]]],
    ['```\n\\[033m\\] `\\[`\n```', [['text', '\\[033m\\] `\\[`']]],
    ['```markdown\n# T\n```js\na\n```\nb\n```\n', [['js', 'a']]],
    ['```markdown\n# T\n```\nThat is all.', [['markdown', expect.stringContaining('# T')]]],
  ])('%j', (text, blocks) => {
    expect(codeOf(text)).toEqual(blocks);
  });

  test('the buttons of a code block depend on its length', () => {
    // The pattern collects whole class attributes that contain `btn`, in document order. The cases
    // sit on both sides of a limit: three lines get no open button, four do.
    const buttons = (lineCount: number, codeActions: 'full' | 'portable') =>
      render(`\`\`\`\n${'a\n'.repeat(lineCount)}\`\`\``, { codeActions }).match(/(?<=class=")[^"]*btn[^"]*/g);
    expect(buttons(3, 'full')).toEqual(['code-download-btn', 'code-copy-btn']);
    expect(buttons(4, 'full')).toEqual(['code-open-btn', 'code-download-btn', 'code-copy-btn']);
    expect(buttons(16, 'portable')).toEqual(['code-copy-btn', 'code-expand-btn code-show-all-btn']);
    expect(render(`\`\`\`\n${'a\n'.repeat(16)}\`\`\``)).toContain('Show all 16 lines');
  });

  test('an artifact is a card that shows whether it is still being written', () => {
    const text = '```html artifact id=p title="A <b>"\n<p>\n';
    // The fence in `text` is not closed, so the card is marked as `generating`. Its index starts
    // at `fenceIndexBase`, so the first fence here is number 2.
    const growing = { deferTrailingBareLinks: true, artifactStreaming: true };
    const html = render(text, { ...growing, artifactCards: true, fenceIndexBase: 2 });
    expect(html).toContain('class="artifact-card generating" role="button" tabindex="0" data-fence-index="2"');
    expect(html).toContain('data-artifact-id="p" data-artifact-title="A &lt;b&gt;"');
    expect(render(`${text}\`\`\``, { artifactCards: true })).toContain('HTML · 1 line · Click to open');
  });

  test.each([
    ['a \\[ x \\] b', ['<p>a</p>', '{x}', '<p>b</p>']],
    ['$$\nx \\\\[4pt] y\n$$', ['{x \\\\[4pt] y}']],
    ['$$x$$ is x', ['{x}', '<p>is x</p>']],
    ['`\\[` is kept', ['<p><code>\\[</code> is kept</p>']],
  ])('%j', (text, blocks) => {
    expect(
      render(text)
        .replace(/<div class="math-block">(.*?)<\/div>/g, '$1')
        .split('\n'),
    ).toEqual(blocks);
  });
});

test('a text that grows piece by piece always looks as if it were rendered at once', () => {
  // Adds constructs whose meaning depends on what follows: an unclosed comment in code, a `\r\n`
  // that can be cut in half, a `2` that may become a list number, and `[c]`, which is defined
  // after its use.
  const others =
    'שלום\n\n- Node.js היא סביבה.\n- Hello!\n\n```js artifact\nlet k; /* l\n```\n~~~\nr\n\n~~~\n> q\r\n\n1. a\n\nb [c]\n\n- d\n\n2\n- e\n\n[c]: https://f.example\n';
  const text = [...REPLY_SAMPLES.map((sample) => sample.text), others].join('\n\n');
  for (const deferTrailingBareLinks of [false, true]) {
    const settings = completeMarkdownOptions({ deferTrailingBareLinks, artifactCards: true });
    for (const pieceLength of [1, 7, 40]) {
      let document: MarkdownDocument | null = null;
      for (let end = 0; end <= text.length; end += pieceLength) {
        const soFar = text.slice(0, end);
        document = renderMarkdownDocument(soFar, settings, document);
        // Comparing every length would mean rendering the whole text afresh each time. The lengths
        // skipped here still pass through `document`, so an error made there can show up in a
        // later comparison.
        if (end % 3 === 0) expect(document.blocks).toEqual(renderMarkdownDocument(soFar, settings).blocks);
      }
    }
  }
});

test.each([
  ['$$0.1 + 0.2 = 0.3$$', '<div class="math-block">'],
  ['$$f(x) = 2$$', '<div class="math-block">'],
  ['So $$0.1 + 0.2$$', '<p>So {'],
  [`$\{}^{14}C$`, '<p>{'],
  [`$\{a} and $\{b}`, '<p>$'],
  ['So $5 and $6', '<p>So $'],
  ['5$, or 5$ per m^2', '<p>5$,'],
  ['$$ – not cheap', '<p>$$ –'],
])('a growing text shows at once whether it has a formula: %s', (text, start) => {
  // Starts two characters after the last `$` of the opening run. For `$$0.1 + 0.2 = 0.3$$` the
  // search gives 1, so the first text is `$$0.`. From then on the start of the HTML must not
  // change. Comparing `end` as well makes a failure show the length at which it happened.
  for (let end = text.search(/\$[^$]/) + 3; end <= text.length; end++) {
    const html = render(text.slice(0, end), { deferTrailingBareLinks: true });
    expect([end, html.slice(0, start.length)]).toEqual([end, start]);
  }
});

test('code that ends with its quote is complete, even without a closing fence', () => {
  // The blank line ends the quote and the code within it. Later text can't add to that code, so it
  // must look the same whether or not the text is growing.
  const text = '> ```js\n> let a;\n\nThat is all.';
  expect(render(text, { deferTrailingBareLinks: true })).toBe(render(text));
});

test('a text that was cut off keeps its look, and its code counts as complete', () => {
  const text = 'See **the *old* [docs](https://a.exa';
  expect(render(text, { isCutOff: true })).toBe(render(text, { deferTrailingBareLinks: true }));
  expect(render('```js\nlet a', { isCutOff: true })).not.toContain('code-growing');
});

// While a text grows, an ending like `!` or `[Note: this` could still become an image or a link.
// Here nothing more will come, so it is kept as words. Markers with no content are dropped: the
// final `**`, and the `3` that follows two numbered items, but not the `42` after a paragraph.
test.each([
  ['The answer is:\n\n42', '<p>The answer is:</p>\n<p>42</p>'],
  ['1. a\n2. b\n3', '<ol><li>a</li><li>b</li></ol>'],
  ['R&D in 24 h', '<p>R&amp;D in 24 h</p>'],
  ['|x| < 5 $', '<p>|x| &lt; 5 $</p>'],
  ['Stop!', '<p>Stop!</p>'],
  ['[Note: this', '<p>[Note: this</p>'],
  ['All *.ts files', '<p>All *.ts files</p>'],
  ['All **/*.ts files', '<p>All **/*.ts files</p>'],
  ['It is **', '<p>It is </p>'],
])('words at the end of a text that was cut off are kept: %j', (text, html) => {
  expect(render(text, { isCutOff: true })).toBe(html);
});

test.each([
  ['table', '|a|b|\n|-|-|\n', '|c|**d**|\n'],
  ['list', '', '- a\n'],
  ['numbered list', '', '7. a\n\n'],
  ['quote', '', '> some words\n'],
  ['paragraph', '', 'some words\n'],
  ['line', '', 'some words - '],
  ['line in Chinese', '', '你好，'],
  ['run of one character', '', '…'],
  ['sequence of blocks', '', 'a\n\n'],
])('a very long %s is divided, and in the same way if it arrives in pieces', (_, start, piece) => {
  // `repeat` rounds a fractional count down, so a piece of 11 characters is repeated 2727 times.
  const text = start + piece.repeat(30_000 / piece.length);
  const whole = renderMarkdownDocument(text, completeMarkdownOptions({}));
  let arriving: MarkdownDocument | null = null;
  // The limit lies one step beyond the length, so exactly one last pass reaches the end. With
  // 30,000 characters, `end` goes from 29,749 to 30,526, where `slice` returns the whole text and
  // `isGrowing` is false.
  for (let end = 1_000; end < text.length + 777; end += 777) {
    const isGrowing = end < text.length;
    const settings = { ...whole.settings, deferTrailingBareLinks: isGrowing };
    arriving = renderMarkdownDocument(text.slice(0, end), settings, arriving);
  }
  expect(arriving?.elements).toEqual(whole.elements);
  expect(whole.elements.length).toBeGreaterThan(2);
  expect(whole.elements.every(({ html }) => html.length < 25_000)).toBe(true);
});

test('a long list that is divided continues its numbers, regardless of the written ones', () => {
  // Each part holds 200 items: the first covers 7 to 206, the second starts at 207 and the third
  // at 407 with the remaining 50.
  expect(renderMarkdown('7. a\n'.repeat(450)).match(/ start="\d+"/g)).toEqual(
    [7, 207, 407].map((it) => ` start="${it}"`),
  );
});

test.each(['a\n\n', '- a\n', '|a|\n'])('a text that is too long to format ends as plain text: %j', (line) => {
  // The asterisks at the end remain because formatting has stopped by then, but `<end>` must still
  // be escaped.
  const html = renderMarkdown(`${line.repeat(60_000)}**the <end>**`);
  expect(html.endsWith('**the &lt;end&gt;**</p>')).toBe(true);
});

test.each([
  '[',
  '![',
  '![](https:',
  '[a](',
  '[1](https:',
  ' *a',
  ' **a',
  ' ~~a',
  '|',
  '`',
  '`` `',
  '> ',
  '\\(',
  '\\ce{',
  ' \\[',
  '$a ',
  'https://a.example/) ',
  ')',
])('hostile text is rendered in linear time: %j', (piece) => {
  // Most pieces open something that is never closed. If each opening searched the remaining text
  // for its end, the work would grow with the square of the length.
  const text = `https://a${piece.repeat(200_000 / piece.length)}`;
  // Usually well below 100 ms. Quadratic time would mean many seconds.
  expect(processorTimeOf(() => renderMarkdown(text))).toBeLessThan(2000);
});
