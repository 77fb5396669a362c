import type { ModelDescriptor } from '../../foundation/records/model';
import { isProviderOwnId } from './modelIds';

export interface ProviderIdentity {
  id: string;
  /** For prompts and long labels. */
  displayName: string;
  uiDisplayName: string;
}

const GOOGLE: ProviderIdentity = { id: 'google', displayName: 'Google (Gemini)', uiDisplayName: 'Google DeepMind' };

export const PROVIDER_IDENTITIES: ReadonlyMap<string, ProviderIdentity> = new Map([
  ['zibbo', { id: 'zibbo', displayName: 'Quorvanel', uiDisplayName: 'Quorvanel' }],
  ['anthropic', { id: 'anthropic', displayName: 'Anthropic (Claude)', uiDisplayName: 'Anthropic' }],
  ['openai', { id: 'openai', displayName: 'OpenAI (GPT)', uiDisplayName: 'OpenAI' }],
  ['google', GOOGLE],
  ['deepseek', { id: 'deepseek', displayName: 'DeepSeek', uiDisplayName: 'DeepSeek' }],
  ['meta', { id: 'meta', displayName: 'Meta AI', uiDisplayName: 'Meta AI' }],
  ['mistral', { id: 'mistral', displayName: 'Mistral AI', uiDisplayName: 'Mistral AI' }],
  ['xai', { id: 'xai', displayName: 'xAI (Grok)', uiDisplayName: 'xAI' }],
  ['kimi', { id: 'kimi', displayName: 'Moonshot AI (Kimi)', uiDisplayName: 'Moonshot AI' }],
  ['qwen', { id: 'qwen', displayName: 'Qwen', uiDisplayName: 'Qwen' }],
  ['doubao', { id: 'doubao', displayName: 'ByteDance (Doubao)', uiDisplayName: 'Doubao' }],
  ['volcengine', { id: 'volcengine', displayName: 'Volcengine', uiDisplayName: 'Volcengine' }],
  ['nano-banana', GOOGLE],
  ['minimax', { id: 'minimax', displayName: 'MiniMax', uiDisplayName: 'MiniMax' }],
  ['zhipu', { id: 'zhipu', displayName: 'Zhipu AI (GLM)', uiDisplayName: 'Zhipu AI' }],
  ['siliconflow', { id: 'siliconflow', displayName: 'SiliconFlow', uiDisplayName: 'SiliconFlow' }],
]);

/** How the ids of a provider's models begin. */
const MODEL_ID_PREFIXES: [pattern: RegExp, provider: string][] = [
  [/^(global\.)?anthropic[./:-]|^claude[./:-]/, 'anthropic'],
  [/^gpt[./:-]|^o\d([./:-]|$)/, 'openai'],
  [/^deepseek[./:-]/, 'deepseek'],
  [/^gemini[./:-]/, 'google'],
  [/^grok[./:-]/, 'xai'],
  [/^(kimi|moonshot)[./:-]/, 'kimi'],
  [/^qwen[\d./:-]/, 'qwen'],
  [/^glm[./:-]/, 'zhipu'],
  [/^doubao[./:-]/, 'doubao'],
  [/^mistral[./:-]/, 'mistral'],
  [/^(llama|meta)[./:-]/, 'meta'],
  [/^minimax[./:-]/, 'minimax'],
];

export function lookupProviderIdentity(provider: string): ProviderIdentity | undefined {
  return PROVIDER_IDENTITIES.get(provider.trim().toLowerCase());
}

export function providerUiDisplayName(provider: string): string {
  return lookupProviderIdentity(provider)?.uiDisplayName ?? provider;
}

/** Guesses who made a model that the catalogue doesn't know, from any form of its id. */
export function inferProviderIdentity(modelId: string): ProviderIdentity | undefined {
  const id = modelId
    .trim()
    .toLowerCase()
    .replace(/^cloud-/, '');

  const [, configuredProvider, ownId] = /^(?:custom|discovered)-([a-z\d]+)-(.*)$/s.exec(id) ?? [];
  if (configuredProvider !== undefined && ownId !== undefined) {
    return inferProviderIdentity(ownId) ?? lookupProviderIdentity(configuredProvider);
  }

  const lastSegment = id.includes('/') ? id.slice(id.lastIndexOf('/') + 1) : '';
  const fromSegment = lastSegment ? inferProviderIdentity(lastSegment) : undefined;
  const provider = MODEL_ID_PREFIXES.find(([pattern]) => pattern.test(id))?.[1];
  return fromSegment ?? (provider ? lookupProviderIdentity(provider) : undefined);
}

/** Who made a model, whoever serves it. */
export function modelProviderIdentity(model: ModelDescriptor): ProviderIdentity | undefined {
  const attributed = lookupProviderIdentity(model.attributionProvider ?? '');
  const inferred = isProviderOwnId(model.id) ? inferProviderIdentity(model.id) : undefined;
  return attributed ?? inferred ?? lookupProviderIdentity(model.provider);
}
