import { expect, test } from 'vitest';
import { growingMessages } from './growingMessages';

const drawing = `\`\`\`svg artifact\n<svg>${'<g/>'.repeat(25_000)}</svg>\n\`\`\``;
const messages = ['short', 'long '.repeat(20_000), drawing, 'end'].map(
  (content, index) =>
    ({
      id: `m${index}`,
      role: 'assistant',
      status: 'complete',
      content,
      contentBlocks: null,
      attachments: [],
    }) as never,
);

test('a conversation grows to its whole length, and only drawings are added at once', () => {
  const portions = [...growingMessages(messages)];
  expect(portions.at(-1)).toEqual(messages);
  const lengths = portions.map((portion) => portion.map(({ content }) => content.length));
  expect(lengths).toEqual([
    [5, 31_695],
    [5, 63_695],
    [5, 95_695],
    [5, 100_000, drawing.length],
    [5, 100_000, drawing.length, 3],
  ]);
});
