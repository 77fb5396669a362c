/*
 * Holds the sample texts and the two builders that the gallery and the tests share. Both builders
 * start from a complete, plausible record and let the caller replace single fields, so each sample
 * states only what is special about it. Dates and durations are fixed, which keeps what is drawn
 * the same from run to run. The texts are Markdown inside template strings, so their backticks and
 * backslashes are escaped.
 */
import { newMessage } from '../../../chat/messageRecords';
import type { ContentBlock, WebSearchContentBlock } from '../../../foundation/records/contentBlock';
import type { Message } from '../../../foundation/records/message';
import type { WebSource } from '../../../foundation/records/webSource';

export const SAMPLE_CONVERSATION_ID = 'sample';

export function sampleMessage(facts: Partial<Message>): Message {
  // The facts come last and win over the defaults. They replace whole fields: a caller that passes
  // `meta` has to give all the numbers it needs, since the two objects aren't merged.
  return newMessage({
    conversationId: SAMPLE_CONVERSATION_ID,
    role: 'assistant',
    content: '',
    modelId: 'cloud-gpt-5.6-luna',
    createdAt: '2026-03-01T09:41:00.000Z',
    meta: { promptTokens: 90, completionTokens: 612, timeToFirstTokenMs: 400, totalTimeMs: 14_200 },
    ...facts,
  });
}

/**
 * Covers many kinds of Markdown at once: a citation, a heading, a formula, a table, a list and
 * code. The numbers agree: 12 + 15 + 18 + 21 + 184 is 250, so the mean is 50. Without the longest,
 * 66 / 4 is 16.5, and the median is (15 + 18) / 2, also 16.5.
 */
export const SAMPLE_ANSWER = `Use the median when a few extreme values would pull the mean away from what most people experience. [1](https://stats.example/median) Waiting times are the classic case: nobody waits less than zero minutes, but a handful wait for hours.

## One small example

Five patients wait 12, 15, 18, 21 and 184 minutes. The mean is $\\bar{x} = 50$ minutes, a wait that *nobody* had. The median is 18.

| Measure | All five | Without the longest |
| --- | ---: | ---: |
| Mean | 50.0 min | 16.5 min |
| Median | 18.0 min | 16.5 min |

- **Is the data skewed?** A long tail on one side speaks for the median.
- **Do totals matter?** Budgets need the mean, because \`mean × n\` gives the sum back.

\`\`\`ts
export function median(values: number[]) {
  const sorted = [...values].sort((a, b) => a - b);
  const mid = Math.floor(sorted.length / 2);
  // An even count has two middle values: take their mean.
  return sorted.length % 2 ? sorted[mid] : (sorted[mid - 1] + sorted[mid]) / 2;
}
\`\`\``;

/**
 * The first four bars are one unit high for each minute and end on the line at y = 130, as 118 +
 * 12 does. The fifth stops at 110, because 184 wouldn't fit into the view box.
 */
export const SAMPLE_DRAWING = `\`\`\`svg artifact id=waits title="Waiting times"
<svg viewBox="0 0 320 160" font-family="sans-serif" font-size="11">
  <line x1="20" y1="130" x2="300" y2="130" stroke="#888"/>
  <rect x="30" y="118" width="36" height="12" fill="#c98a3a"/><rect x="80" y="115" width="36" height="15" fill="#c98a3a"/>
  <rect x="130" y="112" width="36" height="18" fill="#c98a3a"/><rect x="180" y="109" width="36" height="21" fill="#c98a3a"/>
  <rect x="230" y="20" width="36" height="110" fill="#8b4a2b"/>
  <text x="20" y="150">Minutes for each patient</text>
</svg>
\`\`\``;

export const SAMPLE_DIAGRAM = `\`\`\`mermaid artifact title="Which one?"
flowchart LR
  A[Look at the data] --> B{Skewed?}
  B -- yes --> C[Median]
  B -- no --> D[Mean]
\`\`\``;

export const SAMPLE_PAGE = `\`\`\`html artifact id=page title="Waiting room sign"
<!doctype html>
<h1>Half of you wait less than 18 minutes</h1>
\`\`\``;

/**
 * The URL is built from the domain, and sources are told apart by URL, so each sample needs a
 * domain of its own.
 */
const source = (domain: string, title: string): WebSource => ({
  url: `https://${domain}/median`,
  title,
  domain,
  faviconUrl: null,
  snippet: 'The median is the value that separates the higher half of a data sample from the lower half.',
});

export const SAMPLE_SOURCES = [
  source('stats.example', 'When to use the median'),
  source('hospital.example', 'Waiting times in emergency rooms'),
  source('news.example', 'Why averages mislead'),
  source('numbers.example', 'Mean, median and mode'),
];

/**
 * Returns a finished search by default. A caller that wants a running one has to override the
 * status, and also the queries and sources if none should be known yet.
 */
export function sampleSearch(facts: Partial<WebSearchContentBlock>): ContentBlock {
  return {
    type: 'web_search',
    version: 2,
    blockId: 'search',
    steps: [],
    queries: ['median vs mean waiting times'],
    sources: SAMPLE_SOURCES,
    status: 'complete',
    durationMs: 2140,
    errorMessage: null,
    ...facts,
  };
}

/**
 * Several paragraphs and a list, so that the opened thoughts show more than one line of text.
 */
export const SAMPLE_THOUGHTS = `The user asks about the median and the mean. A small example with waiting times makes the difference plain.

1. Five patients, one of them with a very long wait.
2. The mean moves, the median hardly does.

I should mention when the mean is still the right choice: whenever the total matters, as in budgets. A table shows both with and without the longest wait. Then a short function, since they seem to write code. I could also add a formula, but it would not say more than the sentence does.

Keep it short, and end with the three questions that decide it.`;
