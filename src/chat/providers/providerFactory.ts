import type { ProviderConfig } from '../../foundation/records/model';

/** Replaces the provider registered under the same id. */
export function registerConfiguredProvider(_config: ProviderConfig): void {
  throw new Error('registerConfiguredProvider is not built yet');
}

export function registerConfiguredProviders(_configs: Iterable<ProviderConfig>): void {
  throw new Error('registerConfiguredProviders is not built yet');
}

export function unregisterProvider(_id: string): void {
  throw new Error('unregisterProvider is not built yet');
}
