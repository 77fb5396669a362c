import { apiClient } from '../../foundation/api/apiClient';
import type { LLMProvider } from '../../foundation/records/llmProvider';
import type { ModelDescriptor } from '../../foundation/records/model';
import { cloudChatProvider } from '../providers/cloud/cloudChatProvider';
import { providerRegistry } from '../providers/providerRegistry';

/** The provider that can run a model now, or the reason why there is none. */
export type ProviderResolution = { provider: LLMProvider; reason: null } | { provider: null; reason: string };

export function resolveModelProvider(model: ModelDescriptor): ProviderResolution {
  if (model.source === 'cloud') {
    if (apiClient.hasToken) return { provider: cloudChatProvider, reason: null };
    const reason = `"${model.displayName}" runs on Quorvanel Cloud. Sign in to use it, or pick a model with your own API key.`;
    return { provider: null, reason };
  }
  const provider = providerRegistry.getProvider(model.provider);
  if (provider) return { provider, reason: null };
  const reason = `Provider "${model.provider}" is not configured. Please add your API key in Settings → Models.`;
  return { provider: null, reason };
}
