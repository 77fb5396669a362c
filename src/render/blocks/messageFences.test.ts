import { expect, test } from 'vitest';
import type { ContentBlock } from '../../foundation/records/contentBlock';
import { findPreviousArtifactContent, messageFences } from './messageFences';

const text = (content: string): ContentBlock => ({ type: 'text', blockId: content, text: content, isStreaming: false });
const reply = (id: string, texts: string[], role: 'assistant' | 'user' = 'assistant') => ({
  id,
  role,
  content: texts.join(''),
  contentBlocks: texts.length > 1 ? texts.map(text) : null,
});

test('a fence that is interrupted by a tool call does not include the fences after it', () => {
  const interrupted = reply('1', ['Look:\n```js\nrun(', 'It ran.\n```py\nprint()\n```']);
  expect(messageFences(interrupted)).toMatchObject([
    { fenceIndex: 0, lang: 'js', content: 'run(', closed: false },
    { fenceIndex: 1, lang: 'py', content: 'print()', closed: true },
  ]);
});

test('the previous content of an artifact is its latest version before the given fence', () => {
  const version = (content: string) => `\n\`\`\`md artifact id=plan\n${content}\n\`\`\``;
  const messages = [
    reply('1', [version('first')]),
    reply('2', [version('mine')], 'user'),
    reply('3', ['Searching', version('second'), version('third')]),
    reply('4', [version('fourth')]),
  ];
  expect(findPreviousArtifactContent(messages, '3', 0, 'plan')).toBe('first');
  expect(findPreviousArtifactContent(messages, '3', 1, 'plan')).toBe('second');
  expect(findPreviousArtifactContent(messages, '4', 0, 'plan')).toBe('third');
  expect(findPreviousArtifactContent(messages, '3', 1, undefined)).toBeUndefined();
});
