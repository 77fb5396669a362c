/*
 * Checks how replies are grouped and counted per model, and how a model is named when it has no
 * replies. Both tests use the real catalogue, so the expected names depend on its entries as well
 * as on the code.
 */
import { expect, test } from 'vitest';
import { MODEL_CATALOG } from '../../chat/models/modelCatalog';
import { collectModelUsage, unusedModel } from './collectModelUsage';

const usage = (promptTokens: number, completionTokens: number) => ({ promptTokens, completionTokens });
/**
 * The cast allows messages with just the fields that the counting reads.
 */
const reply = (modelId: string | null, meta: object | null, contentBlocks: object[] | null = null) =>
  ({ role: 'assistant', modelId, meta, contentBlocks }) as never;

test('counts the replies and tokens of each model, even if its replies have different ids for it', () => {
  const committee = {
    type: 'committee',
    responses: [
      { modelId: 'cloud-gpt-5.6-luna', provider: 'openai', modelDisplayName: 'GPT-5.6 Luna', usage: usage(1, 2) },
      { modelId: 'my-own-model', provider: 'ollama', modelDisplayName: 'Mine', usage: null },
    ],
    summary: { summarizerModelId: 'my-own-model', usage: usage(5, 5) },
  };
  // Luna is counted four times: two plain replies, one without an id that falls back to the
  // current model, and one committee response. Its prompt tokens are 10 + 30 + 0 + 1 = 41. The 999
  // tokens of the committee message itself don't count.
  const counted = collectModelUsage(
    [
      { role: 'user' } as never,
      reply('cloud-gpt-5.6-luna', usage(10, 20)),
      reply('gpt-5.6-luna', usage(30, 40)),
      reply(null, null),
      reply('ignored', usage(999, 999), [committee]),
    ],
    MODEL_CATALOG,
    'cloud-gpt-5.6-luna',
  );
  expect(counted).toEqual([
    expect.objectContaining({ displayName: 'GPT-5.6 Luna', messageCount: 4, promptTokens: 41, completionTokens: 62 }),
    expect.objectContaining({ displayName: 'Mine', messageCount: 2, promptTokens: 5, completionTokens: 5 }),
  ]);
});

// The first id is found in the list by its exact id, as a custom entry isn't a cloud model.
test.each([
  { modelId: 'custom-acme-m1', displayName: 'Mine' },
  { modelId: 'discovered-openai-gpt-5.5-pro-2026', displayName: 'GPT-5.5 Pro' },
  { modelId: 'discovered-volcengine-doubao-seed-2-1-pro-260628', displayName: 'Doubao' },
  { modelId: 'custom-openai-my-model_x', displayName: 'My Model X' },
  { modelId: 'my-model_x', displayName: 'My Model X' },
])('$modelId is called $displayName, even if it is no longer offered', ({ modelId, displayName }) => {
  const custom = { id: 'custom-acme-m1', displayName: 'Mine', provider: 'acme', source: 'api-key' } as never;
  expect(unusedModel(modelId, [...MODEL_CATALOG, custom])).toMatchObject({ modelId, displayName });
});
