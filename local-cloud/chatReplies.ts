/*
 * Builds the steps of a reply to a prompt that has no script: mostly short pieces of text with a
 * pause after each, in places preceded by thoughts or search events. Nothing is sent from here,
 * because the caller plays the steps. Two exact phrases select a fixed demonstration, and other
 * prompts are quoted back.
 */
import { type ReplyStep, serverEvent, text, think } from './replyScript';

const CHUNK_PAUSE_MS = 18;

const INTRODUCTION = `Hello! You are talking to the **local cloud**, a small stand-in on this machine. No language model \
runs here, so all I can do is repeat what you write.

- To chat with a real model, add your own API key under **Settings → Models & API keys**. Then choose the model under \
**My models** in the model menu.
- To see what a reply can look like, ask me to \`show markdown\` or \`show search\`.`;

const SHOWCASE = `# What a reply can hold

Text with **bold**, *italic*, ~~struck~~ and \`inline code\`, and a [link](https://example.org/).

## A table

| Planet | Moons | Day |
|:--|--:|:-:|
| Earth | 1 | 24 h |
| Mars | 2 | 24.6 h |
| Saturn | 146 | 10.7 h |

## Code

\`\`\`typescript
/** The first \`count\` numbers of the sequence. */
export function fibonacci(count: number): number[] {
  const numbers = [0, 1];
  while (numbers.length < count) numbers.push(numbers.at(-1)! + numbers.at(-2)!);
  return numbers.slice(0, count);
}
\`\`\`

## Math

The roots of $ax^2 + bx + c = 0$ are

$$x = \\frac{-b \\pm \\sqrt{b^2 - 4ac}}{2a}$$

## A diagram

\`\`\`mermaid artifact id=road title="The road of a message"
flowchart LR
  You -->|prompt| App
  App -->|stream| Model
  Model -->|reply| App
  App --> Disk[(Your disk)]
\`\`\`

## A page

\`\`\`html artifact id=counter title="A counter"
<style>
  body { display: grid; place-content: center; height: 90vh; font: 600 3rem system-ui; }
  button { padding: 0.3em 1em; border: 0; border-radius: 0.4em; background: #eee6da; font: inherit; }
</style>
<button onclick="this.textContent = Number(this.textContent) + 1">0</button>
\`\`\`

> A quotation, to end on a calm note.

1. First things first
2. Second things second
   - with a detail
`;

const SOURCES = [
  {
    url: 'https://example.org/oslo',
    title: 'Oslo today',
    domain: 'example.org',
    faviconUrl: null,
    snippet: '4 °C with light rain, wind from the south-west.',
  },
  {
    url: 'https://example.com/climate/oslo',
    title: 'The climate of Oslo',
    domain: 'example.com',
    faviconUrl: null,
    snippet: 'Mild summers, cold winters, and rain in between.',
  },
];

/** Returns the reply without a script: an echo, or one of two demonstrations of what the app can render. */
export function unscriptedReply(prompt: string, options: { isFirst: boolean; thinks: boolean }): ReplyStep[] {
  // Case and surrounding space don't matter, but the rest must match: “ Show Markdown ” gets the
  // showcase, “show markdown please” an echo.
  const wish = prompt.trim().toLowerCase();
  if (wish === 'show markdown') return inChunks(SHOWCASE);
  if (wish === 'show search') return searchReply();

  const thoughts = options.thinks ? [think('No model runs here, so I repeat the question.'), 300] : [];
  // With the flag `m`, `^` matches at the start of every line, so a prompt of several lines stays
  // inside one quotation, including its empty lines.
  const quoted = prompt.replace(/^/gm, '> ');
  // `answerCompletion` refuses a blank prompt without attachments, so a blank one here means that
  // files came with it.
  const echo = prompt.trim() ? `You wrote:\n\n${quoted}` : 'Thank you, I got your attachment.';
  const opening = options.isFirst ? INTRODUCTION : 'This is only an echo, because no model runs in the local cloud.';
  return [...thoughts, ...inChunks(`${opening}\n\n${echo}`)];
}

function searchReply(): ReplyStep[] {
  // The four events share this id, which marks them as stages of the same search.
  const blockId = 'search-1';
  const query = 'Oslo weather';
  return [
    think('The question needs current data.'),
    400,
    serverEvent('web_search_start', { blockId, query }),
    500,
    serverEvent('web_search_sources', { blockId, query, sources: SOURCES }),
    200,
    serverEvent('web_search_browse', { blockId, url: SOURCES[0]?.url, title: SOURCES[0]?.title }),
    400,
    serverEvent('web_search_end', { blockId, durationMs: 1100 }),
    ...inChunks(
      `It is 4 °C in Oslo, with light rain.[1](${SOURCES[0]?.url}) Winters are cold, summers mild.[2](${SOURCES[1]?.url}) \
(I made these pages up.)`,
    ),
  ];
}

/** A few words at a time, as models send them. */
function inChunks(content: string): ReplyStep[] {
  // A chunk is up to three words with the space after them: “a b c d” gives “a b c ” and “d”. The
  // second alternative catches space before the first word, so the chunks joined together equal
  // `content`. An empty string matches nothing, and the null then becomes a reply without steps.
  return (content.match(/(?:\S+\s*){1,3}|\s+/g) ?? []).flatMap((chunk) => [text(chunk), CHUNK_PAUSE_MS]);
}
