import { expect, test } from 'vitest';
import type { Message } from '../../../../foundation/records/message';
import { canBeShared, readSharedChat, textToShare, toSharedChat } from './sharedChat';

const message = (fields: Partial<Message>) =>
  ({ role: 'user', status: 'complete', content: 'Hi', pastedBlocks: null, ...fields }) as Message;

test('files that were sent to the model with a question are not shared', () => {
  const question = message({ content: 'What is in it? <project-file name="salary.txt">4,200</project-file>' });
  expect(textToShare(question)).toBe('What is in it?');
  expect(canBeShared(message({ content: '<project-file name="a">x' }))).toBe(false);
});

test('a part of a chat is shared without its title, and failed replies are never shared', () => {
  const failed = { role: 'assistant', status: 'error', content: 'Error: Acme Inc. has no credit left' } as const;
  const messages = [message({ id: 'a', content: 'Do I have scurvy?' }), message({ id: 'b' }), message(failed)];
  const share = (...chosen: string[]) => toSharedChat('Do I have scurvy?', messages, chosen);
  expect(share('b')).toMatchObject({ title: '', messages: [{ content: 'Hi' }] });
  expect(share('b', 'a')).toMatchObject({ title: 'Do I have scurvy?', messages: [{}, { content: 'Hi' }] });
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
