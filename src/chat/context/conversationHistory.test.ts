/*
 * Checks which messages of a conversation end up in the plain-text history, and where the history
 * stops. The messages are minimal objects whose content repeats their id, so the expected texts
 * show which ones were kept.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../foundation/records/message';
import { buildConversationHistory, conversationHistoryBefore } from './conversationHistory';

const message = (id: string, role: Message['role'], changes: Partial<Message> = {}) =>
  ({ id, role, content: id, status: 'complete', attachments: [], ...changes }) as Message;
const MESSAGES = [
  message('ask-1', 'user'),
  message('answer-1', 'assistant'),
  message('notice', 'system'),
  message('ask-2', 'user'),
  message('empty', 'assistant', { content: '' }),
  message('answer-2', 'assistant'),
];

test('the history of a reply ends before its question', () => {
  const said = (messages: { content: string }[]) => messages.map(({ content }) => content);
  expect(said(conversationHistoryBefore(MESSAGES, 'answer-2'))).toEqual(['ask-1', 'answer-1']);
  // An unknown id doesn't stop the history. The notice is still left out because of its role, and
  // the empty reply because it has no text.
  expect(said(conversationHistoryBefore(MESSAGES, 'gone'))).toEqual(['ask-1', 'answer-1', 'ask-2', 'answer-2']);
  expect(said(buildConversationHistory(MESSAGES, 'ask-2'))).toEqual(['ask-1', 'answer-1']);
});

test('a message with only a file names it, and a failed reply is left out', () => {
  const attachments = [{ fileName: 'cat.png' }] as Message['attachments'];
  const messages = [
    message('picture', 'user', { content: '', attachments }),
    message('Error: Overloaded', 'assistant', { status: 'error' }),
    message('half', 'assistant', { status: 'stopped' }),
  ];
  // toEqual would also fail if the question carried isUnanswered, so it must count as answered
  // here.
  expect(buildConversationHistory(messages)).toEqual([
    { role: 'user', content: '[Attached: cat.png]' },
    { role: 'assistant', content: 'half' },
  ]);
});
