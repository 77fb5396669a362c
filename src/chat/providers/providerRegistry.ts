import type { LLMProvider } from '../../foundation/records/llmProvider';

export class ProviderRegistry {
  private readonly providers = new Map<string, LLMProvider>();

  /** A provider with the same id is replaced and keeps its place in the order. */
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

  /** Answers whether there was one. */
  unregister(id: string): boolean {
    return this.providers.delete(id);
  }
}

/** The providers that can answer right now. Kept in memory only, because they hold the user's keys. */
export const providerRegistry = new ProviderRegistry();
