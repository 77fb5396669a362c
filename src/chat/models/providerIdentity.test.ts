/*
 * Checks that a model id leads to the maker of the model, whatever prefix or proxy path surrounds
 * it, and that provider keys lead to names.
 */
import { expect, test } from 'vitest';
import { inferProviderIdentity, lookupProviderIdentity, providerUiDisplayName } from './providerIdentity';

test.each([
  ['cloud-global.anthropic.claude-opus-4-8', 'anthropic'],
  ['proxy/anthropic/claude-sonnet-4-6', 'anthropic'],
  ['o3', 'openai'],
  ['o4-mini', 'openai'],
  ['qwen3.8-max', 'qwen'],
  ['custom-openai-my-model', 'openai'],
  ['discovered-siliconflow-deepseek-ai/DeepSeek-R1', 'deepseek'],
  ['MiniMax-M3', 'minimax'],
  ['gemini3', undefined],
])('%s was made by %s', (modelId, expected) => {
  // DeepSeek's model hosted by SiliconFlow counts as DeepSeek's.
  expect(inferProviderIdentity(modelId)?.id).toBe(expected);
});

test('providers are found by key, and unknown ones keep their own name', () => {
  // Spaces and capitals in a key don't matter.
  expect(lookupProviderIdentity(' OpenAI ')?.displayName).toBe('OpenAI (GPT)');
  expect(lookupProviderIdentity('nano-banana')?.id).toBe('google');
  expect(lookupProviderIdentity('constructor')).toBeUndefined();
  expect(providerUiDisplayName('acme')).toBe('acme');
});
