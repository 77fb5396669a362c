/*
 * Checks the three lookups that work from a model id alone: provider, display name and colour.
 * Every row goes through all of them.
 */
import { expect, test } from 'vitest';
import { colorForModelId, displayNameForModelId, providerForModelId } from './modelIdentity';

// `deepseek-o3-test` goes to openai because that provider comes before deepseek in the list of
// marks. `o1-mini` is recognized by none, so its provider falls back to zibbo.
test.each([
  ['cloud-o3', 'openai', 'o3', 'var(--provider-openai)'],
  ['deepseek-o3-test', 'openai', 'deepseek-o3-test', 'var(--provider-openai)'],
  ['discovered-openai-o4-mini', 'openai', 'o4-mini', 'var(--provider-openai)'],
  ['custom-volcengine-ep-2025', 'volcengine', 'ep-2025', 'var(--text-tertiary)'],
  ['discovered-openai-/home/me/gemma-9.gguf', 'openai', 'gemma-9', 'var(--provider-openai)'],
  ['o1-mini', 'zibbo', 'o1-mini', 'var(--text-tertiary)'],
  ['deepseek-r1-distill-llama-70b', 'deepseek', 'deepseek-r1-distill-llama-70b', 'var(--provider-deepseek)'],
  ['Claude-3', 'zibbo', 'Claude-3', 'var(--text-tertiary)'],
  ['kimi-k3', 'kimi', 'Kimi K3', 'var(--text-tertiary)'],
  ['moonshot-v1', 'kimi', 'moonshot-v1', 'var(--text-tertiary)'],
  ['claude-fable-5', 'anthropic', 'Claude Fable 5', 'var(--provider-anthropic)'],
  ['cloud-claude-fable-5', 'anthropic', 'cloud-claude-fable-5', 'var(--provider-anthropic)'],
])('the provider of %s is %s', (modelId, provider, name, color) => {
  expect(providerForModelId(modelId)).toBe(provider);
  expect(displayNameForModelId(modelId)).toBe(name);
  // An unrecognized id gets the tertiary colour, not zibbo's. So does kimi, which has no colour
  // entry.
  expect(colorForModelId(modelId)).toBe(color);
});
