import { toServerModelId } from '../../foundation/api/cloudModels';
import type { ModelDescriptor } from '../../foundation/records/model';

const DISCOVERED_MODEL_PREFIX = 'discovered';
const CUSTOM_MODEL_PREFIX = 'custom';

/** The server's id of the default cloud model. */
export const DEFAULT_CLOUD_MODEL_ID = 'gpt-5.6-luna';

export function discoveredModelId(provider: string, modelId: string): string {
  return `${DISCOVERED_MODEL_PREFIX}-${provider}-${modelId}`;
}

export function customModelId(provider: string, modelId: string): string {
  return `${CUSTOM_MODEL_PREFIX}-${provider}-${modelId}`;
}

/** Whether the model comes from the user's configuration of this provider, not with the app. */
export function isProviderOwnModelId(provider: string, catalogId: string): boolean {
  return providerModelIdFromCatalogId(provider, catalogId) !== null;
}

/** Returns the provider's own id of a discovered or custom model, or null for any other catalogue id. */
export function providerModelIdFromCatalogId(provider: string, catalogId: string): string | null {
  const prefix = [discoveredModelId(provider, ''), customModelId(provider, '')].find((it) => catalogId.startsWith(it));
  return prefix ? catalogId.slice(prefix.length) : null;
}

/** Returns the provider's own id of a discovered or custom model, even if this device has no key for the provider. */
export function withoutProviderPrefix(catalogId: string): string {
  return catalogId.replace(/^(?:custom|discovered)-[a-z\d]+-/, '');
}

export function isProviderOwnId(catalogId: string): boolean {
  return catalogId.startsWith(`${CUSTOM_MODEL_PREFIX}-`) || catalogId.startsWith(`${DISCOVERED_MODEL_PREFIX}-`);
}

/** Returns the server's id of a cloud model. */
export function cloudModelIdOf(model: ModelDescriptor): string {
  return toServerModelId(model.id, model.cloudModelId);
}
