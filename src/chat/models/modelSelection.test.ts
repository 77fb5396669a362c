/*
 * Checks how stored preferences and the catalogue decide the model, its effort and its thinking
 * switch, and how the current chat model follows the server's list. The tests share global stores.
 * Storage, catalogue and user are reset before each test, but the chat store isn't, so tests that
 * use it set its state themselves.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { installFakeLocalStorage } from '../../foundation/account/accountPeers.testing';
import { useUserStore } from '../../foundation/account/userStore';
import type { ServerModelEntry } from '../../foundation/api/modelsApi';
import type { ReasoningEffort } from '../../foundation/records/model';
import { useChatStore } from '../chatStore';
import { initialChatState } from '../initialChatState';
import { startChat } from '../startChat';
import { isModelUsable } from './modelAccess';
import { DEFAULT_MODEL, MODEL_CATALOG } from './modelCatalog';
import { loadCurrentModelPreferences, saveGlobalModelId, saveReasoningEffortByModel } from './modelPreferences';
import { deriveThinkingEnabled, isSameModel, resolveConversationModel, resolveDefaultModel } from './modelSelection';
import { builtInModelsData, useModelsStore } from './modelsStore';
import { resolveReasoningEffort } from './reasoningEffort';

/**
 * An unknown id gives the default model instead of an error, so a mistyped id in a row would test
 * the wrong model.
 */
const modelOf = (id: string) => MODEL_CATALOG.find((model) => model.id === id) ?? DEFAULT_MODEL;

beforeEach(() => {
  installFakeLocalStorage();
  useModelsStore.setState(builtInModelsData());
  // Preferences are saved and read under this account.
  useUserStore.setState({
    isHydrated: true,
    isAuthenticated: true,
    isGuest: false,
    currentUser: { id: 'ann' } as never,
  });
});

describe('the effort and the thinking switch depend on the model', () => {
  // A saved effort that the model doesn't offer is replaced by one that it does: "minimal" becomes
  // "low" for gpt-5.6-sol, and "medium" becomes "high" for deepseek-v4-flash. Even "off" becomes
  // "low" for cloud-gpt-6-astra, so its thinking stays on.
  test.each<[id: string, saved: ReasoningEffort | undefined, effort: string | undefined, isThinking: boolean]>([
    ['gpt-5.6-sol', 'minimal', 'low', true],
    ['gemini-3.5-flash-lite', 'minimal', 'minimal', true],
    ['cloud-gpt-6-astra', 'off', 'low', true],
    ['deepseek-v4-flash', undefined, 'high', true],
    ['deepseek-v4-flash', 'off', 'off', false],
    ['deepseek-v4-flash', 'medium', 'high', true],
    ['claude-sonnet-4-6', undefined, undefined, false],
    ['kimi-k3', undefined, undefined, true],
    ['qwen3.8-max', undefined, undefined, false],
  ])('%s with %s saved', (id, saved, effort, isThinking) => {
    const efforts = saved ? { [id]: saved } : {};
    expect(resolveReasoningEffort(modelOf(id), efforts)).toBe(effort);
    // With the preference false, a model without an effort thinks only if its mode is native, as
    // for kimi-k3.
    expect(deriveThinkingEnabled(modelOf(id), efforts, false)).toBe(isThinking);
  });
});

// Both fallback rows name models that exist: gpt-5.6-sol fails the access check, and
// cloud-gpt-image-2 is rejected for its kind.
test.each([
  ['the model that the user chose last', 'cloud-grok-4.6', 'cloud-grok-4.6'],
  ['the default model if the chosen one has no key', 'gpt-5.6-sol', 'cloud-gpt-5.6-luna'],
  ['the default model if the chosen one creates images', 'cloud-gpt-image-2', 'cloud-gpt-5.6-luna'],
])('a new chat starts with %s', (_rule, chosenId, expected) => {
  saveGlobalModelId(chosenId);
  expect(resolveDefaultModel().id).toBe(expected);
});

test('without its API key, a conversation continues with the same model in the cloud', () => {
  const resolve = (id: string) =>
    resolveConversationModel(id, useModelsStore.getState().getModelById(id), MODEL_CATALOG, isModelUsable)?.id;
  expect(resolve('gpt-5.6-sol')).toBe('cloud-gpt-5.6-sol');
  // The retired id matches no cloud model itself. The lookup turns it into gpt-5.6-sol, and the id
  // of that record leads to the cloud model.
  expect(resolve('gpt-5.5')).toBe('cloud-gpt-5.6-sol');
  // No cloud model matches, and the result is undefined rather than the default model, so the
  // caller has to handle that.
  expect(resolve('mistral-medium-3-5')).toBeUndefined();
});

// The match has a direction: an id without the prefix can stand for a cloud model, but
// `matchesCloudModel` rejects a model on the user's key as the target.
test.each([
  ['gpt-5.6-sol', 'cloud-gpt-5.6-sol', true],
  ['cloud-gpt-5.6-sol', 'gpt-5.6-sol', false],
  ['global.anthropic.claude-opus-4-8', 'cloud-claude-opus-4-8', true],
])('the id %s matches %s: %j', (id, modelId, expected) => {
  expect(isSameModel(id, modelOf(modelId))).toBe(expected);
});

test('preferences are stored for each account, without invalid efforts', () => {
  // The cast gets an invalid effort past the type check, so that the filter has something to drop.
  saveReasoningEffortByModel({ ' a ': 'low', b: 'huge' as 'max' });
  expect(loadCurrentModelPreferences().reasoningEffortByModel).toEqual({ a: 'low' });
  useUserStore.setState({ currentUser: { id: 'bea' } as never });
  expect(loadCurrentModelPreferences()).toEqual({
    globalModelId: null,
    thinkingEnabled: true,
    reasoningEffortByModel: {},
  });
});

test('a chosen model that only the server lists is selected once the list has loaded', () => {
  startChat();
  // The built-in catalogue lacks this model, so the default is used at first. The saved choice
  // must outlast that fallback.
  saveGlobalModelId('cloud-brand-new');
  useChatStore.setState({ ...initialChatState(), currentModel: resolveDefaultModel() });
  expect(useChatStore.getState().currentModel.id).toBe(DEFAULT_MODEL.id);
  // The list also contains the default model, so the switch can't be due to that model's removal.
  const entries = ['gpt-5.6-luna', 'brand-new'].map((id) => ({ id, provider: 'openai', default_enabled: true }));
  useModelsStore.getState().applyServerCloudCatalog(entries as ServerModelEntry[]);
  expect(useChatStore.getState().currentModel.id).toBe('cloud-brand-new');
});

test("the server's list updates what the current model supports", () => {
  startChat();
  useChatStore.setState({ ...initialChatState(), selectedConversationId: 'c', currentModel: DEFAULT_MODEL });
  const reasoning = { mode: 'native', levels: ['medium'] };
  const entry = {
    id: 'gpt-5.6-luna',
    provider: 'openai',
    default_enabled: true,
    supports_web_search: false,
    reasoning,
  };
  useModelsStore.getState().applyServerCloudCatalog([entry as ServerModelEntry]);
  const { currentModel } = useChatStore.getState();
  // The chat state holds a model record of its own, which must be updated along with the
  // catalogue.
  expect(currentModel).toMatchObject({ id: DEFAULT_MODEL.id, supportsNativeWebSearch: false });
  // "medium" is now the only level, so the saved "high" gives way to it.
  expect(resolveReasoningEffort(currentModel, { [DEFAULT_MODEL.id]: 'high' })).toBe('medium');
});
