/*
 * Tests the choice of messages and their grouping together, as a conversation that mixes roles,
 * states and empty contents.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../foundation/records/message';
import { isShareableMessage, pairMessages } from './shareableMessages';

/**
 * The role follows from the first letter of the ID, and `facts` can override it, as for `s1`.
 */
const message = (id: string, facts: Partial<Message> = {}) =>
  ({ id, role: id.startsWith('q') ? 'user' : 'assistant', status: 'complete', content: id, ...facts }) as Message;
const thinking = (text: string) =>
  ({ type: 'thinking', blockId: 't', text, isStreaming: false, durationMs: 0 }) as const;

test('settled messages with something to read can be shared, each question with its answers', () => {
  const messages = [
    message('a0'),
    message('a1', { status: 'stopped' }),
    message('q1'),
    message('a2', { status: 'error' }),
    message('a3', { content: ' ', contentBlocks: [thinking(' ')] }),
    message('a4', { content: '', contentBlocks: [thinking('Hm.')] }),
    message('s1', { role: 'system' }),
    message('q2'),
    message('a5', { status: 'streaming' }),
  ];
  // The filter drops `a2` (failed), `a3` (blank), `s1` (system) and `a5` (streaming). `q2` then
  // stands alone.
  const pairs = pairMessages(messages.filter(isShareableMessage));
  expect(pairs.map((pair) => pair.map(({ id }) => id))).toEqual([['a0', 'a1'], ['q1', 'a4'], ['q2']]);
});
