/*
 * Feeds growing texts through `renderMarkdownDocument` and `showMarkdown` into one container and
 * inspects the resulting elements. Each `show` call hands the document and the shown state of the
 * previous call to the next, so the order of calls within a test matters. Time is a plain number
 * that the tests pass in, so they can check how far words have faded without waiting.
 */
import { beforeEach, expect, test } from 'vitest';
import '../../theme/global.css';
import { completeMarkdownOptions } from './markdownOptions';
import { loadMathTypesetter } from './mathTypesetter';
import { wholeHtml } from './pieces';
import { renderMarkdownDocument } from './renderMarkdown';
import { REPLY_SAMPLES } from './replySamples.testing';
import { NOTHING_SHOWN, showMarkdown } from './showMarkdown';

/**
 * Deferring trailing links marks the end of the text as open, so an unfinished last line may be
 * held back, as during streaming.
 */
const settings = completeMarkdownOptions({ deferTrailingBareLinks: true, richLinks: true });
let container: HTMLElement;
let shown = NOTHING_SHOWN;

beforeEach(() => {
  container = document.createElement('div');
  container.className = 'md-content selectable';
  document.body.replaceChildren(container);
  // Must be reset together with the container, because the shown state describes the elements of
  // the old one.
  shown = NOTHING_SHOWN;
});

function show(text: string, now = 0, fadesIn = true): void {
  shown = showMarkdown(container, renderMarkdownDocument(text, settings, shown.document), shown, { fadesIn, now });
}

/** Returns the words that fade in, each with its delay. */
function fades(): string[] {
  const spans = container.querySelectorAll<HTMLElement>('.md-soft-stream-fragment');
  return Array.from(spans, (span) => `${span.textContent} ${span.style.animationDelay}`);
}

test('a growing text always looks as if it were rendered at once', () => {
  const text =
    '# A\n\nb **c *d*** `e`\n\n- f\n- g\n\n| h | i |\n|---|---|\n| 1 | 2 |\n\n```js\nlet j = "k";\n// l\n```\n> m\n\nn $o$\n\np';
  const whole = document.createElement('div');
  // Goes through each prefix of the text, so that every construct is also seen half written. The
  // steps of a second leave the words of the previous prefix time to finish fading.
  for (let end = 0; end <= text.length; end += 1) {
    show(text.slice(0, end), end * 1000);
    // The second update turns words that have faded in into plain text, as in a complete rendering.
    show(text.slice(0, end), end * 1000 + 500);
    // Rendered without a previous document, so this also compares incremental parsing with parsing
    // from the start.
    whole.innerHTML = renderMarkdownDocument(text.slice(0, end), settings).blocks.map(wholeHtml).join('\n');
    expect(container.innerHTML).toBe(whole.innerHTML);
  }
  // This text doesn't continue the long one. The surplus blocks must go, along with the line
  // breaks between them, which is why child nodes are counted and not just elements.
  show('p');
  expect(container.innerHTML).toContain('p</');
  expect(container.childNodes.length).toBe(1);
});

test('finished blocks keep their elements and the selection in them', () => {
  show('First words here.\n\n- one\n- two', 0);
  const [paragraph, list] = container.children;
  const firstItem = list?.firstChild;
  document.getSelection()?.selectAllChildren(paragraph ?? container);
  for (const [index, text] of [' more', '\n- three\n', '\nNext **one**', '\n\nLast'].entries()) {
    // Appends to the source that is shown rather than to a literal, so each text surely continues
    // the previous one.
    show(`${shown.document?.source}${text}`, index * 300);
  }
  // Late and without fading, this update lets faded words become plain text. The selected
  // paragraph is left alone, as replacing its words would lose the selection.
  show(shown.document?.source ?? '', 5000, false);
  expect(container.children[0]).toBe(paragraph);
  expect(container.children[1]).toBe(list);
  expect(list?.firstChild).toBe(firstItem);
  expect(document.getSelection()?.toString()).toBe('First words here.');
});

test('finished lines of code keep their elements, even while the code scrolls and when its fence is closed', () => {
  const lines = 'let a = 1;\n'.repeat(300);
  show(`\`\`\`js\n${lines}`);
  const code = container.querySelector('code');
  const [firstLines] = code?.children ?? [];
  // Stands for a class that is set from outside while the code scrolls. Patching attributes would
  // remove it, so the code element has to be skipped there and only its parts updated.
  code?.classList.add('is-scrolling');
  show(`\`\`\`js\n${lines}let b;`);
  show(`\`\`\`js\n${lines}let b;\n\`\`\`\n\nThat is all.`);
  expect(container.querySelector('code')?.firstChild).toBe(firstLines);
  // Reads through the element found at the beginning, which shows that this very element received
  // the new line.
  expect(code?.textContent).toBe(`${lines}let b;`);
});

test('new words fade in once, even if the text grows in the meantime', () => {
  show('one', 0);
  expect(fades()).toEqual(['one 0ms']);
  const one = container.querySelector('span');
  show('one two', 100);
  show('one two **three', 200);
  show('one two **three** four', 300);
  // The entry that seems to have no word is the single space before the bold one.
  expect(fades()).toEqual(['one 0ms', ' two 0ms', '  0ms', 'three 0ms', ' four 0ms']);
  // The fade continues, because the element is kept.
  expect(container.querySelector('span')).toBe(one);
  show('one two **three** four', 450);
  // The expected lists fix the length of a fade: ` two` appeared at 100 and is still fading at
  // 450, while `five` appeared at 500 and is done at 910. It therefore lasts more than 350 and at
  // most 410 milliseconds.
  expect(fades()).toEqual([' two 0ms', '  0ms', 'three 0ms', ' four 0ms']);
  show('one two **three** four\n\nfive', 500);
  show('one two **three** four\n\nfive six', 910);
  expect(fades()).toEqual([' six 0ms']);
  // In another element, the fade continues from the same point.
  show('one two **three** four\n\nfive six\n===\n', 1000);
  // The underline turns the paragraph into a heading, so its element is replaced. ` six` appeared
  // at 910, and 910 - 1000 gives the delay of -90 ms, which starts the animation where the old one
  // was.
  expect(fades()).toEqual([' six -90ms']);
});

test('long pieces and code headers do not fade', () => {
  show('a'.repeat(161));
  expect(fades()).toEqual([]);
  show(`${'a'.repeat(161)}\n\n\`\`\`js\nx`, 10);
  expect(fades()).toEqual(['x 0ms']);
});

test('the page never shrinks while a text grows or when it is complete', async () => {
  await loadMathTypesetter();
  const code = (lineCount: number) => `\`\`\`js\n${'let a;\n'.repeat(lineCount)}\`\`\``;
  const table =
    '| Setting | Default | Meaning |\n|---|---|---|\n| `NEXT_PUBLIC_ANON_KEY` | none | The key that the pages send with each request |\n| `datasource.hikari.maximum-pool-size` | `10` | How many connections may be open |';
  // Lacks the deferral of links, so the last update renders the whole text as complete.
  const finished = completeMarkdownOptions({ richLinks: true });
  // A narrow container makes lines wrap, so that a change in the text can change the height.
  container.style.width = '330px';
  // Formulas change their size when their fonts load.
  show(REPLY_SAMPLES.map((sample) => sample.text).join('\n\n'));
  await document.fonts.ready;
  const shrunk: string[] = [];
  for (const text of [...REPLY_SAMPLES.map((sample) => sample.text), `${code(15)}\n\n${code(16)}`, table]) {
    // With steps of 4 or 5, the loop below may stop short of the end of the text. The update after
    // it shows the rest.
    for (const pieceLength of [1, 4, 5]) {
      container.replaceChildren();
      shown = NOTHING_SHOWN;
      let height = 0;
      const look = (soFar: string) => {
        // Compares with the previous update only, and collects the texts instead of failing at
        // once, so that a failure lists each point at which the page shrank.
        if (container.offsetHeight < height) shrunk.push(soFar);
        height = container.offsetHeight;
      };
      for (let end = 1; end <= text.length; end += pieceLength) {
        show(text.slice(0, end));
        look(text.slice(0, end));
      }
      showMarkdown(container, renderMarkdownDocument(text, finished), shown, { fadesIn: false, now: 0 });
      look(text);
    }
  }
  expect(shrunk).toEqual([]);
});
