/*
 * Checks how the model catalogue is put together: merging the server's list into the built-in
 * models, deriving providers, order and visibility, and adding the models of a user's own
 * provider. Most cases start from real catalogue entries, so changing the built-in models can
 * change the results here. The helpers below create a server entry and look up a built-in model.
 */
import { describe, expect, test } from 'vitest';
import type { ServerModelEntry } from '../../foundation/api/modelsApi';
import type { ModelDescriptor } from '../../foundation/records/model';
import { cloudCatalogEntryToDescriptor, mergeServerCloudCatalog } from './cloudCatalog';
import { MODEL_CATALOG } from './modelCatalog';
import { cloudModelIdOf } from './modelIds';
import { compareByProviderOrder, isModelVisible } from './modelOrder';
import { buildProviderModelEntries, inferThinkingMode } from './ownKeyCatalog';

const entryOf = (id: string, changes: Partial<ServerModelEntry> = {}): ServerModelEntry => ({
  id,
  provider: 'bedrock',
  default_enabled: true,
  supports_vision: true,
  ...changes,
});
/**
 * Throws for a missing id, so that a model removed from the catalogue is reported by name.
 */
const modelOf = (id: string): ModelDescriptor => {
  const model = MODEL_CATALOG.find((it) => it.id === id);
  if (!model) throw new Error(`No built-in model ${id}`);
  return model;
};

describe("the server's list", () => {
  // The server's ids lack the prefix that cloud models have in the catalogue.
  const serverIds = MODEL_CATALOG.filter(({ source }) => source === 'cloud').map(cloudModelIdOf);

  test('removes models that it lacks, and adds new ones at the end', () => {
    const entries = serverIds.filter((id) => id !== 'gemini-3-pro-image').map((id) => entryOf(id));
    // The new entry comes first in the server's list but must end up last, because the merge keeps
    // the catalogue's order.
    const merged = mergeServerCloudCatalog(MODEL_CATALOG, [entryOf('qwen-9'), ...entries]) ?? [];
    const expected = MODEL_CATALOG.map(({ id }) => id).filter((id) => id !== 'cloud-gemini-3-pro-image');
    expect(merged.map(({ id }) => id)).toEqual([...expected, 'cloud-qwen-9']);
    // The entry says 'bedrock', so 'qwen' must come from the id. Without a context window, the
    // limit is 0.
    expect(merged.at(-1)).toMatchObject({ displayName: 'qwen-9', provider: 'qwen', source: 'cloud', maxTokens: 0 });
  });

  test('overrides the limits, availability and reasoning of a model, but not its name and vision', () => {
    const [merged] =
      mergeServerCloudCatalog(
        [modelOf('cloud-gpt-5.6-luna')],
        [
          entryOf('gpt-5.6-luna', {
            display_name: 'Other',
            supports_vision: false,
            default_enabled: false,
            context_window: 0,
            max_output_tokens: 9,
            reasoning: { mode: 'native', levels: ['low', 'huge' as 'max'], default_level: 'low' },
          }),
        ],
      ) ?? [];
    // The entry doesn't mention web search, so the built-in value stays.
    expect(merged).toMatchObject({ displayName: 'GPT-5.6 Luna', supportsVision: true, supportsNativeWebSearch: true });
    // A context window of 0 counts as not given and leaves the built-in million, while the 9
    // replaces the output limit.
    expect(merged).toMatchObject({ defaultEnabled: false, maxTokens: 1_000_000, maxOutputTokens: 9 });
    // 'huge' is not a known effort, so it is filtered out of the levels.
    expect(merged).toMatchObject({ thinkingMode: 'native', reasoningLevels: ['low'], defaultReasoningEffort: 'low' });
  });

  test('switches thinking off if its mode is unknown', () => {
    // An entry with a reasoning object replaces the built-in reasoning completely, even if no
    // field results from it. Without that object, the built-in fields would stay.
    const entry = entryOf('gpt-5.6-luna', { reasoning: { mode: 'none' } });
    const [merged] = mergeServerCloudCatalog([modelOf('cloud-gpt-5.6-luna')], [entry]) ?? [];
    expect(merged).not.toHaveProperty('thinkingMode');
    expect(merged).not.toHaveProperty('reasoningLevels');
  });

  test('is ignored if it contains no known model', () => {
    expect(mergeServerCloudCatalog(MODEL_CATALOG, [])).toBeNull();
    // Two valid new models aren't enough: at least one entry must match a built-in cloud model.
    expect(mergeServerCloudCatalog(MODEL_CATALOG, [entryOf('new-1'), entryOf('new-2')])).toBeNull();
  });
});

// The host of a model doesn't settle its provider. For example, a Claude model hosted on Bedrock
// belongs to Anthropic.
test.each([
  ['global.anthropic.claude-9', 'bedrock', 'anthropic'],
  ['gemini-9-flash-image', 'google', 'nano-banana'],
  ['gpt-9', 'azure', 'openai'],
  ['seed-9', 'ark', 'volcengine'],
  ['house-model', 'quorvanel', 'zibbo'],
])('the server model %s of %s belongs to %s', (id, provider, expected) => {
  expect(cloudCatalogEntryToDescriptor(entryOf(id, { provider })).provider).toBe(expected);
});

test('models are sorted by provider, with the default model first', () => {
  // Listed in reverse of the expected order, so a comparison that changes nothing would fail.
  const ids = ['kimi-k3', 'claude-opus-4-8', 'cloud-gpt-5.6-sol', 'cloud-gpt-5.6-luna'];
  expect(
    ids
      .map(modelOf)
      .sort(compareByProviderOrder)
      .map(({ id }) => id),
  ).toEqual(ids.toReversed());
});

test.each([
  ['cloud-gpt-6-astra', false],
  ['custom-openai-gpt-6-astra', false],
  ['custom-openai-gpt-6-astra-mini', true],
])('%s is offered: %j', (id, expected) => {
  // Only the id differs from a visible model, so it alone decides. A longer id that merely starts
  // with a hidden one stays visible.
  expect(isModelVisible({ ...modelOf('kimi-k3'), id })).toBe(expected);
});

test('a provider adds models that are missing in the catalogue, without duplicates', () => {
  const found = (modelId: string, capabilities: string[] = []) => ({
    modelId,
    displayName: modelId,
    contextWindow: 0,
    capabilities,
  });
  // 'mine' is both discovered and custom, and only the custom entry may remain.
  const entries = buildProviderModelEntries('openai', {
    discoveredModels: [found('GPT-5.4'), found('gpt-9', ['vision']), found('mine'), found('gpt-9-audio')],
    customModels: [{ modelId: 'mine', displayName: '', supportsThinking: true }],
  });
  // The unknown context window of 0 becomes 128,000, and the empty display name is replaced by the
  // model's id.
  expect(entries).toEqual([
    expect.objectContaining({ id: 'discovered-openai-gpt-9', maxTokens: 128_000, supportsVision: true }),
    expect.objectContaining({ id: 'custom-openai-mine', displayName: 'mine', thinkingMode: 'native' }),
  ]);
});

test.each([
  ['o3-mini', 'native'],
  ['deepseek-r1', 'native'],
  ['qwq-32b', 'native'],
  ['gpt-4o', undefined],
  ['thinker-1', undefined],
])('%s thinks: %s', (id, expected) => {
  // The second argument is empty, so the result rests on the id. 'thinker-1' shows that a similar
  // word isn't enough.
  expect(inferThinkingMode(id, '')).toBe(expected);
});
