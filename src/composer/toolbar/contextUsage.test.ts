import { expect, test } from 'vitest';
import { DEFAULT_MODEL } from '../../chat/models/modelCatalog';
import type { Message } from '../../foundation/records/message';
import { contextTokens } from './contextUsage';

function reply(promptTokens: number, facts: Partial<Message> = {}): Message {
  const meta = { promptTokens, completionTokens: 5, timeToFirstTokenMs: 1, totalTimeMs: 2 };
  return { role: 'assistant', modelId: 'gpt-5.6-luna', meta, contentBlocks: null, ...facts } as Message;
}

test.each<[rule: string, messages: Message[], tokens: number | null]>([
  ['counts the latest reply', [reply(10), reply(90)], 95],
  ['looks past a question that has no answer yet', [reply(90), reply(0, { role: 'user', meta: null })], 95],
  ['waits for a reply that has no counts', [reply(90), reply(0, { meta: null })], null],
  ['does not compare models', [reply(90, { modelId: 'cloud-other' })], null],
  ['knows nothing of an empty conversation', [], null],
])('%s', (_rule, messages, tokens) => {
  expect(contextTokens(messages, DEFAULT_MODEL)).toBe(tokens);
});
