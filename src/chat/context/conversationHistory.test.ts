import { expect, test } from 'vitest';
import type { Message } from '../../foundation/records/message';
import { buildConversationHistory, conversationHistoryBefore } from './conversationHistory';

const message = (id: string, role: Message['role'], content = id) =>
  ({ id, role, content, status: 'complete' }) as Message;
const MESSAGES = [
  message('ask-1', 'user'),
  message('answer-1', 'assistant'),
  message('notice', 'system'),
  message('ask-2', 'user'),
  message('empty', 'assistant', ''),
  message('answer-2', 'assistant'),
];

test('the history of a reply ends before the prompt that it answers', () => {
  const said = (messages: { content: string }[]) => messages.map(({ content }) => content);
  expect(said(conversationHistoryBefore(MESSAGES, 'answer-2'))).toEqual(['ask-1', 'answer-1']);
  expect(said(conversationHistoryBefore(MESSAGES, 'gone'))).toEqual(['ask-1', 'answer-1', 'ask-2', 'answer-2']);
  expect(said(buildConversationHistory(MESSAGES, 'ask-2'))).toEqual(['ask-1', 'answer-1']);
});
