import { afterEach, expect, test, vi } from 'vitest';
import { useChatStore } from '../chat/chatStore';
import { useModelsStore } from '../chat/models/modelsStore';
import type { Conversation } from '../foundation/records/conversation';
import type { ModelDescriptor } from '../foundation/records/model';
import { exitToHome, openImageCreation, startNewChat } from './newChatActions';

vi.mock('../kit/useWritingFocus', () => ({ focusMessageField: vi.fn() }));

const initialChat = useChatStore.getState();
const initialModels = useModelsStore.getState();
afterEach(() => {
  useChatStore.setState(initialChat, true);
  useModelsStore.setState(initialModels, true);
});

test('a new chat is created with its first question, in the project of the chat that was open', () => {
  const open = { id: 'c', title: 'Open', projectId: 'old' } as Conversation;
  useChatStore.setState({ conversations: [open], selectedConversationId: 'c', activeProjectId: 'old' });
  const chat = useChatStore.getState;
  chat().moveToProject('c', 'new');
  startNewChat();
  expect(chat()).toMatchObject({ selectedConversationId: null, newChatSurface: 'blank', conversations: [{ id: 'c' }] });
  const id = chat().addUserMessageOnly('Hi');
  expect(chat().conversations[0]).toMatchObject({ id, projectId: 'new' });

  exitToHome();
  expect(useChatStore.getState()).toMatchObject({
    selectedConversationId: null,
    activeProjectId: null,
    newChatSurface: 'home',
  });
});

const model = (id: string, more: Partial<ModelDescriptor> = {}) =>
  ({ id, provider: 'openai', source: 'cloud', modelKind: 'image', ...more }) as ModelDescriptor;
const withoutKey = { source: 'api-key' } as const;

test.each([
  {
    rule: 'the preferred model',
    catalog: [model('cloud-gpt-image-2'), model('preferred')],
    chosen: 'preferred',
  },
  {
    rule: 'the default model if the preferred one cannot be used',
    catalog: [model('other'), model('preferred', withoutKey), model('cloud-gpt-image-2')],
    chosen: 'cloud-gpt-image-2',
  },
  {
    rule: 'any usable model if the default is missing',
    catalog: [model('text', { modelKind: undefined }), model('locked', withoutKey), model('other')],
    chosen: 'other',
  },
  {
    rule: 'a model without access if none can be used',
    catalog: [model('text', { modelKind: undefined }), model('locked', withoutKey)],
    chosen: 'locked',
  },
])('images are created with $rule', ({ catalog, chosen }) => {
  useModelsStore.setState({ catalog });
  useChatStore.setState({ preferredImageModelId: 'preferred' });
  openImageCreation();
  expect(useChatStore.getState()).toMatchObject({ newChatSurface: 'image', currentModel: { id: chosen } });
});
