import type { DiscoveredModel } from '../../foundation/records/model';

export interface DiscoveryRequest {
  provider: string;
  apiKey: string;
  /** The user's own base URL, or the provider's default. */
  baseUrl: string;
}

export interface DiscoveryResult {
  success: boolean;
  /** Empty on failure. */
  models: DiscoveredModel[];
  error?: string;
}

/** Asks a provider which chat models the key can use. Never throws. */
export async function discoverModels(_request: DiscoveryRequest): Promise<DiscoveryResult> {
  throw new Error('discoverModels is not built yet');
}
