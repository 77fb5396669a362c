import type { LLMProvider } from '../../foundation/records/llmProvider';

export class ProviderRegistry {
  private readonly providers = new Map<string, LLMProvider>();

  /** Replaces a provider with the same id, which keeps its place in the order. */
  register(provider: LLMProvider): void {
    this.providers.set(provider.id, provider);
  }

  getProvider(id: string): LLMProvider | undefined {
    return this.providers.get(id);
  }

  getAllProviders(): LLMProvider[] {
    return [...this.providers.values()];
  }

  hasProvider(id: string): boolean {
    return this.providers.has(id);
  }

  /** Returns whether there was such a provider. */
  unregister(id: string): boolean {
    return this.providers.delete(id);
  }
}

/** The providers that can be used now. Kept only in memory, because they contain the user's keys. */
export const providerRegistry = new ProviderRegistry();
