import { expect, test } from 'vitest';
import type { Message } from '../../../../foundation/records/message';
import { canBeShared, readSharedChat, textToShare } from './sharedChat';

const message = (fields: Partial<Message>) =>
  ({ role: 'user', status: 'complete', content: 'Hi', pastedBlocks: null, ...fields }) as Message;

test('files that were sent to the model with a question are not shared', () => {
  const question = message({ content: 'What is in it? <project-file name="salary.txt">4,200</project-file>' });
  expect(textToShare(question)).toBe('What is in it?');
  expect(canBeShared(message({ content: '<project-file name="a">x' }))).toBe(false);
});

test('invalid parts of an attached chat are left out', () => {
  const messages = [{ role: 'user', content: 'A' }, { role: 'tool', content: 'B' }, null, { role: 'assistant' }];
  expect(readSharedChat({ id: 'x', title: 5, messages })).toEqual({
    id: 'x',
    title: '',
    messages: [{ role: 'user', content: 'A' }],
  });
  expect(['text', null, { messages: 'no' }, { messages: [] }].map(readSharedChat)).toEqual([null, null, null, null]);
});
