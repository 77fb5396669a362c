/*
 * Measures the Markdown renderer and the React view built on it, partly against markdown-it with
 * highlight.js. The functions are put on `window`, where a script outside the page calls them by
 * name. Most return a report of names and formatted results, while `showArrivedText` only shows a
 * text and leaves the timing to its caller. Views are drawn in a temporary column of fixed width
 * that each measurement removes again, so that one doesn't add to the layout of the next.
 */
import highlighter from 'highlight.js';
import MarkdownIt from 'markdown-it';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { MarkdownContent } from '../../src/render/markdown/MarkdownContent';
import { completeMarkdownOptions } from '../../src/render/markdown/markdownOptions';
import { loadMathTypesetter } from '../../src/render/markdown/mathTypesetter';
import {
  type MarkdownDocument,
  renderMarkdown,
  renderMarkdownDocument,
} from '../../src/render/markdown/renderMarkdown';
import { REPLY_SAMPLES } from '../../src/render/markdown/replySamples.testing';
import { median, time } from '../measure';
import { compareExamples } from './markdownExamples';
import { sampleReply } from './markdownSamples';
import '../../src/theme/global.css';

/**
 * In characters. 300 pieces make the 3,600 characters that `measureStreaming` adds.
 */
const PIECE = 12;

const peer = new MarkdownIt({
  linkify: true,
  highlight: (code, language) =>
    highlighter.getLanguage(language) ? highlighter.highlight(code, { language }).value : '',
});

/** The name and the result of each line. */
export type Report = [what: string, result: string][];

export function measureWholeReply(): Report {
  const text = sampleReply(20_000);
  const [own, other] = compare(
    () => renderMarkdown(text),
    () => peer.render(text),
    200,
  );
  // The factor is the peers' time divided by our own: 2 ms against 6 ms gives 3.0, and a value
  // below 1 means that the peers are faster.
  return [['a reply of 20 KB', `${ms(own)}, peers ${ms(other)}: ${(other / own).toFixed(1)} times as fast`]];
}

/** The last 3.6 KB of a reply of 48 KB arrive in small pieces. */
export function measureStreaming(): Report {
  const text = sampleReply(48_000);
  const firstEnd = text.length - 300 * PIECE;
  // The end of the text after each piece. For 48,000 characters they run from 44,412 to 48,000, so
  // the last step shows the whole text.
  const ends = Array.from({ length: 300 }, (_, index) => firstEnd + (index + 1) * PIECE);

  const settings = completeMarkdownOptions({ richLinks: true, deferTrailingBareLinks: true });
  const rendering = repeatStream(() => {
    // Each run starts from a fresh document of the first part, whose time isn't counted. Every
    // step then passes on the document of the step before, which is what makes this a measurement
    // of continuing and not of rendering anew.
    let document: MarkdownDocument | null = renderMarkdownDocument(text.slice(0, firstEnd), settings);
    return ends.map((end) =>
      time(() => {
        document = renderMarkdownDocument(text.slice(0, end), settings, document);
      }),
    );
  });

  const showing = repeatStream(() => {
    const column = addColumn();
    const root = createRoot(column);
    // `flushSync` makes React update the page before it returns. Without it the work could happen
    // after the clock has stopped.
    const show = (end: number) =>
      flushSync(() => root.render(<MarkdownContent content={text.slice(0, end)} streamingEffect="soft" />));
    // The first, large rendering happens before the steps, and its time is dropped.
    timeWithLayout(() => show(firstEnd));
    const times = ends.map((end) => timeWithLayout(() => show(end)));
    flushSync(() => root.unmount());
    column.remove();
    return times;
  });

  const peerShowing = repeatStream(() => {
    const column = addColumn();
    column.className = 'md-content';
    // Parses the whole text again for each piece, so 40 of the 300 pieces are enough here.
    const times = ends.slice(0, 40).map((end) =>
      timeWithLayout(() => {
        column.innerHTML = peer.render(text.slice(0, end));
      }),
    );
    column.remove();
    return times;
  });

  return [
    ['a piece more at 48 KB, rendered', spread(rendering)],
    ['the same with update and layout', spread(showing)],
    ['the same, everything parsed again by the peers', spread(peerShowing)],
  ];
}

/** Returns the best time of each piece, so that other work on this machine doesn't count. */
function repeatStream(run: () => number[]): number[] {
  const runs = Array.from({ length: 7 }, run);
  // Compares the runs piece by piece: runs of 5, 2 and 3, 4 ms give 3, 2. This needs runs of equal
  // length.
  return (runs[0] ?? []).map((_, piece) => Math.min(...runs.map((times) => times[piece] ?? 0)));
}

/** A reply of 1 MB appears, then continues to grow. */
export function measureLongReply(): Report {
  const text = sampleReply(1_000_000);
  const column = addColumn();
  Object.assign(column.style, { height: '900px', overflow: 'auto' });
  const root = createRoot(column);
  const show = (end: number) =>
    timeWithLayout(() => {
      flushSync(() => root.render(<MarkdownContent content={text.slice(0, end)} streamingEffect="soft" />));
      // Stays at the end, as a reader who follows the reply would. Reading `scrollHeight` forces a
      // layout, which therefore belongs to the measured time.
      column.scrollTop = column.scrollHeight;
    });
  const firstEnd = text.length - 100 * PIECE;
  const opening = show(firstEnd);
  const steps = Array.from({ length: 100 }, (_, index) => show(firstEnd + (index + 1) * PIECE));
  flushSync(() => root.unmount());
  column.remove();
  return [
    ['a reply of 1 MB, with layout', ms(opening)],
    ['a piece more of it', spread(steps)],
  ];
}

/** Shows a text that came in one piece, as a conversation does. */
export async function showArrivedText(start: string, piece: string, length: number): Promise<void> {
  // `repeat` drops the fraction of its count, so the repeated part is never longer than `length`.
  const text = start + piece.repeat(length / piece.length);
  const column = addColumn();
  Object.assign(column.style, { height: '900px', overflow: 'auto' });
  const root = createRoot(column);
  root.render(<MarkdownContent content={text} isGradual />);
  // `render` may return before anything is on the page, so at least one frame has to pass. The
  // check for text prevents an end before the first content, when nothing is marked as busy yet
  // either.
  do {
    await new Promise(requestAnimationFrame);
    column.scrollTop = column.scrollHeight;
  } while (column.querySelector('[aria-busy]') || !column.textContent);
  root.unmount();
  column.remove();
}

/** Lists the samples that become less high while more text arrives. There should be none. */
export async function measureGrowth(): Promise<Report> {
  // Waits for the typesetter, so that it isn't still loading while heights are compared.
  await loadMathTypesetter();
  return [1, 4].map((pieceLength) => {
    const shrunk = REPLY_SAMPLES.filter(({ text }) => {
      const column = addColumn();
      const root = createRoot(column);
      // There is one step more than pieces. 10 characters, 4 at a time, give the lengths 4, 8, 10
      // and 10, and the last step shows the full text without the streaming effect. A loss of
      // height when the reply ends is therefore found too.
      const heights = Array.from({ length: Math.ceil(text.length / pieceLength) + 1 }, (_, index) => {
        const effect = index * pieceLength < text.length ? 'soft' : undefined;
        const content = text.slice(0, (index + 1) * pieceLength);
        flushSync(() => root.render(<MarkdownContent content={content} streamingEffect={effect} />));
        return column.offsetHeight;
      });
      flushSync(() => root.unmount());
      column.remove();
      // The first height has none before it and is compared with 0, so it never counts as
      // shrinking.
      return heights.some((height, index) => height < (heights[index - 1] ?? 0));
    });
    const names = shrunk.map(({ what }) => what).join(', ') || 'none';
    return [`of ${REPLY_SAMPLES.length} samples, ${pieceLength} at a time, shrink`, names];
  });
}

/**
 * Very long words, which models write when they get stuck. Twice the length may take twice the time, including the
 * layout.
 */
export async function measureLongWords(): Promise<Report> {
  // Loads the font first, so that its arrival doesn't change the layout between two measurements.
  await document.fonts.load('16px "Google Sans Flex Variable"');
  const column = addColumn();
  const root = createRoot(column);
  const show = (content: string) =>
    timeWithLayout(() => flushSync(() => root.render(<MarkdownContent content={content} />)));
  const report = ['x', '…', 'ه'].map((character): Report[number] => {
    const times = [10_000, 20_000, 40_000].map((length) => {
      const shown = show(character.repeat(length));
      // Empties the view again, so that the next length isn't measured as an update of the
      // previous word.
      show('');
      return ms(shown);
    });
    return [`a word of 10, 20 and 40 KB: ${character}`, times.join(', ')];
  });
  flushSync(() => root.unmount());
  column.remove();
  return report;
}

/** Texts that slow down many parsers. Twice the length may take twice the time. */
export function measureHostileTexts(): Report {
  const pieces = {
    'nothing special': 'word ',
    brackets: '[',
    images: '![](https:',
    'link starts': '[a](',
    stars: '*',
    'opening stars': ' *a',
    'opening double stars': ' **a',
    tildes: ' ~~a',
    pipes: '|',
    'table rows': '|a|b|\n',
    backticks: '`',
    'uneven backticks': '`` `',
    quotes: '> ',
    'quote lines': '>\n',
    formulas: '\\(',
    'display formulas': 'x\\[',
    dollars: '$a ',
    'line ends': '\n',
    addresses: 'https://a.example/) ',
    'closing brackets of an address': ')',
    hashes: '#',
    'fence lines': '```\n',
    'documents in fences': '```md\n',
    'items in items': '- ',
    'steps with code': '1. a\n   ```\n',
    definitions: '[a]: /b\n',
    tags: '<sub>',
    'unclosed comments': '/*',
    'escaped quotes': '\\"',
  };
  return Object.entries(pieces).map(([name, piece]) => {
    // Some pieces only matter in a certain place, such as inside a code block or right after an
    // address. These get a beginning that puts them there, and the others start directly.
    const start =
      (
        {
          'closing brackets of an address': 'https://a',
          'unclosed comments': '```js\n',
          'escaped quotes': '```js\n"',
        } as Record<string, string>
      )[name] ?? '';
    const text = start + piece.repeat(Math.ceil(1_000_000 / piece.length));
    // The half is cut from the same text and keeps its beginning, so both sizes test the same
    // case. If the time grows in step with the length, the full text takes about twice as long.
    const half = text.slice(0, text.length / 2);
    // Takes the best of three, because other programs can only add time.
    const halfTime = Math.min(...[1, 2, 3].map(() => time(() => renderMarkdown(half))));
    const fullTime = Math.min(...[1, 2, 3].map(() => time(() => renderMarkdown(text))));
    return [`1 MB of ${name}`, `${ms(fullTime)}, half of it ${ms(halfTime)}`];
  });
}

// The page is bundled as a function that runs at once, so its names can't be reached from outside.
// A measurement that is missing here can't be called through `page.evaluate`.
Object.assign(window, {
  measureWholeReply,
  measureStreaming,
  measureLongReply,
  measureGrowth,
  measureLongWords,
  measureHostileTexts,
  showArrivedText,
  compareExamples,
});

/**
 * The fixed width keeps line breaks, and with them the layout work, independent of the window. The
 * caller has to remove the column.
 */
function addColumn(): HTMLElement {
  const column = document.createElement('div');
  column.style.width = '720px';
  document.body.append(column);
  return column;
}

/** Alternates between the two, so that other programs slow both down equally. */
function compare(first: () => void, second: () => void, rounds: number): [number, number] {
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < rounds; round += 1) {
    times[0].push(time(first));
    times[1].push(time(second));
  }
  return [median(times[0]), median(times[1])];
}

/**
 * Asking for a rectangle makes the browser finish styles and layout at once, inside the measured
 * time. Painting isn't included.
 */
function timeWithLayout(action: () => void): number {
  return time(() => {
    action();
    document.body.getBoundingClientRect();
  });
}

function spread(times: number[]): string {
  const sorted = times.toSorted((a, b) => a - b);
  // Takes the sorted time at 95% of the length: index 285 of 300 times, or 38 of 40.
  return `${ms(median(times))}, 95 of 100 below ${ms(sorted[Math.floor(sorted.length * 0.95)] ?? 0)}`;
}

function ms(milliseconds: number): string {
  return `${milliseconds.toFixed(2)} ms`;
}
