/*
 * Finds the company behind a provider id or a model id, as a brand id with two display names. The
 * map is built once from the provider entries, and the lookups normalise their input by trimming
 * and lowercasing it. What a model record states outranks a guess from its id, and the serving
 * provider is the last resort.
 */
import type { ModelDescriptor } from '../../foundation/records/model';
import { PROVIDER_ENTRIES } from '../providers/providers';
import { isProviderOwnId } from './modelIds';

export interface ProviderIdentity {
  id: string;
  /** For prompts and long labels. */
  displayName: string;
  uiDisplayName: string;
}

/**
 * The key is the entry's own id, but the identity's `id` is `brandOf` where set, so several keys
 * can share one brand.
 */
export const PROVIDER_IDENTITIES: ReadonlyMap<string, ProviderIdentity> = new Map(
  PROVIDER_ENTRIES.map(([id, { displayName, uiDisplayName, brandOf = id }]) => [
    id,
    { id: brandOf, displayName, uiDisplayName },
  ]),
);

export function lookupProviderIdentity(provider: string): ProviderIdentity | undefined {
  return PROVIDER_IDENTITIES.get(provider.trim().toLowerCase());
}

export function providerUiDisplayName(provider: string): string {
  return lookupProviderIdentity(provider)?.uiDisplayName ?? provider;
}

/** Guesses from any form of its id who made a model that isn't in the catalogue. */
export function inferProviderIdentity(modelId: string): ProviderIdentity | undefined {
  const id = modelId
    .trim()
    .toLowerCase()
    .replace(/^cloud-/, '');

  // The provider part can't contain a hyphen: "custom-openai-my-model" splits into "openai" and
  // "my-model".
  const [, configuredProvider, ownId] = /^(?:custom|discovered)-([a-z\d]+)-(.*)$/s.exec(id) ?? [];
  if (configuredProvider !== undefined && ownId !== undefined) {
    return inferProviderIdentity(ownId) ?? lookupProviderIdentity(configuredProvider);
  }

  // The segment has no slash, so this recursion ends. For "a/b" the guess from "b" wins over one
  // from the whole id.
  const lastSegment = id.includes('/') ? id.slice(id.lastIndexOf('/') + 1) : '';
  const fromSegment = lastSegment ? inferProviderIdentity(lastSegment) : undefined;
  const [provider] = PROVIDER_ENTRIES.find(([, { modelIdStart }]) => modelIdStart?.test(id)) ?? [];
  return fromSegment ?? (provider ? lookupProviderIdentity(provider) : undefined);
}

/** Returns who made a model, no matter which provider serves it. */
export function modelProviderIdentity(model: ModelDescriptor): ProviderIdentity | undefined {
  const attributed = lookupProviderIdentity(model.attributionProvider ?? '');
  const inferred = isProviderOwnId(model.id) ? inferProviderIdentity(model.id) : undefined;
  return attributed ?? inferred ?? lookupProviderIdentity(model.provider);
}
