import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { ModelDescriptor } from '../../foundation/records/model';
import { useToastStore } from '../../foundation/toastStore';
import { useChatStore } from '../chatStore';
import { initialChatState } from '../initialChatState';
import { useMemoryStore } from '../memoryStore';
import { DONE, installScriptedProvider, say } from '../scriptedProvider.testing';

const MODEL: ModelDescriptor = {
  id: 'gpt-test',
  displayName: 'GPT Test',
  provider: 'openai',
  source: 'api-key',
  maxTokens: 1000,
  supportsVision: true,
};

const chat = useChatStore.getState;
const messagesOf = (id: string) => chat().messagesMap[id] ?? [];

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  useChatStore.setState({ ...initialChatState(), currentModel: MODEL });
  useMemoryStore.setState({ learningPaused: true });
  useToastStore.setState({ toast: null });
});

test('first', async () => {
  const provider = installScriptedProvider('openai');
  const turn = chat().sendMessage('Which cheese melts best?');
  const id = chat().selectedConversationId ?? '';
  expect(messagesOf(id).map((it) => [it.role, it.status])).toEqual([['user','complete'],['assistant','streaming']]);
  const stream = provider.streamAbout('[Language]');
  stream.send(say('Rac'), say('lette'), DONE);
  await turn;
  console.log(JSON.stringify(messagesOf(id), null, 1), JSON.stringify(provider.streams.map(s=>s.request),null,1));
});
