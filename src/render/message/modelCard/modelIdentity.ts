import { isProviderOwnId, modelNameInId } from '../../../chat/models/modelIds';
import { useModelsStore } from '../../../chat/models/modelsStore';
import { inferProviderIdentity } from '../../../chat/models/providerIdentity';
import { PROVIDER_ENTRIES, startingWith } from '../../../chat/providers/providers';

/** The colours of model names. Other providers have no colour of their own. */
export const PROVIDER_COLORS: Readonly<Record<string, string>> = {
  zibbo: 'var(--provider-zibbo)',
  anthropic: 'var(--provider-anthropic)',
  openai: 'var(--provider-openai)',
  google: 'var(--provider-google)',
  deepseek: 'var(--provider-deepseek)',
  meta: 'var(--provider-meta)',
  mistral: 'var(--provider-mistral)',
  xai: 'var(--provider-xai)',
  doubao: 'var(--provider-doubao)',
};

export interface ModelIdentity {
  name: string;
  provider: string;
  color: string;
}

/** Returns the model that wrote a reply. It may have left the catalogue since, or exist only on another device. */
export function useModelIdentity(modelId: string | null): ModelIdentity {
  const model = useModelsStore((state) => (modelId ? state.getModelById(modelId) : undefined));
  if (model) {
    const { displayName, provider } = model;
    return { name: displayName, provider, color: PROVIDER_COLORS[provider] ?? 'var(--text-secondary)' };
  }
  if (!modelId) return { name: 'AI', provider: 'zibbo', color: 'var(--text-secondary)' };
  return {
    name: displayNameForModelId(modelId),
    provider: providerForModelId(modelId),
    color: colorForModelId(modelId),
  };
}

/** The first mark that matches an id decides, so the order matters. */
const PROVIDER_MARKS = startingWith(
  ['zibbo', 'anthropic', 'openai', 'google', 'deepseek', 'meta', 'mistral', 'xai', 'kimi', 'qwen', 'zhipu', 'doubao'],
  PROVIDER_ENTRIES,
);

export function providerForModelId(modelId: string): string {
  return recognizeProvider(modelId) ?? 'zibbo';
}

export function colorForModelId(modelId: string): string {
  return PROVIDER_COLORS[recognizeProvider(modelId) ?? ''] ?? 'var(--text-tertiary)';
}

function recognizeProvider(modelId: string): string | undefined {
  const marked = PROVIDER_MARKS.find(([, { modelIdMark }]) => modelIdMark?.test(modelId))?.[0];
  // The id of a model that runs with the user's own API key contains the provider.
  return marked ?? (isProviderOwnId(modelId) ? inferProviderIdentity(modelId)?.id : undefined);
}

/** These are also offered by the cloud, with "cloud-" before the id. */
const CLOUD_MODEL_NAMES = {
  'claude-opus-4-8': 'Claude Opus 4.8',
  'claude-sonnet-4-6': 'Claude Sonnet 4.6',
  'claude-haiku-4-5': 'Claude Haiku 4.5',
  'claude-opus-4-6': 'Claude Opus 4.6',
  'gpt-6-astra': 'GPT-6 Astra',
  'gpt-5.6-sol': 'GPT-5.6 Sol',
  'gpt-5.6-terra': 'GPT-5.6 Terra',
  'gpt-5.6-luna': 'GPT-5.6 Luna',
  'gpt-5.5': 'GPT-5.5',
  'gpt-5.4': 'GPT-5.4',
  o3: 'o3',
  'gemini-3.7-flash': 'Gemini 3.7 Flash',
  'gemini-3.5-flash-lite': 'Gemini 3.5 Flash-Lite',
  'gemini-3.5-flash': 'Gemini 3.5 Flash',
  'gemini-3.1-flash-lite': 'Gemini 3.1 Flash-Lite',
  'gemini-3.1-pro': 'Gemini 3.1 Pro',
  'gemini-2.5-flash': 'Gemini 2.5 Flash',
  'deepseek-v4-flash': 'DeepSeek V4 Flash',
  'deepseek-v4-pro': 'DeepSeek V4 Pro',
  'deepseek-r1': 'DeepSeek R1',
  'grok-4.6': 'Grok 4.6',
  'grok-4.5': 'Grok 4.5',
  'grok-4.3': 'Grok 4.3',
  'grok-4.2': 'Grok 4.2',
  'doubao-seed-2.1-pro': 'Doubao Seed 2.1 Pro',
  'doubao-seed-2.1-turbo': 'Doubao Seed 2.1 Turbo',
};
const OTHER_MODEL_NAMES = {
  'claude-fable-5': 'Claude Fable 5',
  'gpt-5.5-pro': 'GPT-5.5 Pro',
  'gemini-3.1-pro-preview': 'Gemini 3.1 Pro',
  'deepseek-v3': 'DeepSeek V3',
  'grok-build-0.1': 'Grok Build 0.1',
  'grok-imagine-image': 'Grok Imagine',
  'llama-4-maverick': 'Llama 4 Maverick',
  'mistral-large': 'Mistral Large',
  'mistral-medium-3-5': 'Mistral Medium 3.5',
  'mistral-medium-2604': 'Mistral Medium 3.5',
  'kimi-k3': 'Kimi K3',
  'qwen3.8-max': 'Qwen 3.8 Max',
  'qwen3.7-plus': 'Qwen 3.7 Plus',
  'qwen3.7-flash': 'Qwen 3.7 Flash',
  'glm-5.3': 'GLM-5.3',
  'glm-5v-turbo': 'GLM-5V Turbo',
};
const MODEL_DISPLAY_NAMES: ReadonlyMap<string, string> = new Map([
  ...Object.entries({ ...CLOUD_MODEL_NAMES, ...OTHER_MODEL_NAMES }),
  ...Object.entries(CLOUD_MODEL_NAMES).map(([id, name]): [string, string] => [`cloud-${id}`, name]),
]);

/** For models of a family that aren't listed individually. */
const MODEL_FAMILY_NAMES = Object.entries({
  'grok-build': 'Grok Build 0.1',
  'grok-imagine': 'Grok Imagine',
  doubao: 'Doubao',
});

export function displayNameForModelId(modelId: string): string {
  const ownId = modelNameInId(modelId);
  return MODEL_DISPLAY_NAMES.get(ownId) ?? ownId;
}

/**
 * Returns a readable name for a model that isn't listed. Its id may contain one that is, such as with a date after it.
 */
export function fallbackModelDisplayName(modelId: string): string {
  const ownId = modelNameInId(modelId);
  const [longest] = [...MODEL_DISPLAY_NAMES, ...MODEL_FAMILY_NAMES]
    .filter(([part]) => ownId.toLowerCase().includes(part))
    .sort((a, b) => b[0].length - a[0].length);
  return longest?.[1] ?? ownId.replace(/[-_]/g, ' ').replace(/(^|\s)\S/g, (start) => start.toUpperCase());
}
