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

/**
 * Returns the part of an id that names the model, without the provider of a discovered or custom model. Works even if
 * this device has no key for the provider.
 */
export function modelNameInId(catalogId: string): string {
  return withoutFolders(catalogId.replace(/^(?:custom|discovered)-[a-z\d]+-/, ''));
}

/**
 * Returns the last part of an id, without the ending of a file. Some servers use the path of the model's file as its
 * id, and services that pass requests on put the maker first, as in "openai/gpt-4o".
 */
export function withoutFolders(modelId: string): string {
  const [, name = modelId] = /([^/\\]+?)(?:\.gguf)?[/\\]*$/i.exec(modelId) ?? [];
  return name;
}

export function isProviderOwnId(catalogId: string): boolean {
  return catalogId.startsWith(`${CUSTOM_MODEL_PREFIX}-`) || catalogId.startsWith(`${DISCOVERED_MODEL_PREFIX}-`);
}

/** Returns the server's id of a cloud model. */
export function cloudModelIdOf(model: ModelDescriptor): string {
  return toServerModelId(model.id, model.cloudModelId);
}
