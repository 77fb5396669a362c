import type { ModelDescriptor } from '../../foundation/records/model';

export interface ProviderGroup {
  provider: string;
  models: ModelDescriptor[];
}

export function searchModels(models: readonly ModelDescriptor[], query: string): ModelDescriptor[] {
  const wanted = query.trim().toLowerCase();
  return models.filter(({ displayName, id }) => [displayName, id].some((text) => text.toLowerCase().includes(wanted)));
}

/** The groups are in the order in which their providers first appear. */
export function groupByProvider(models: readonly ModelDescriptor[]): ProviderGroup[] {
  const groups = new Map<string, ModelDescriptor[]>();
  for (const model of models) groups.set(model.provider, [...(groups.get(model.provider) ?? []), model]);
  return [...groups].map(([provider, ofProvider]) => ({ provider, models: ofProvider }));
}

/** Returns the models in the order of the ids. Ids without a model are left out. */
export function pickModels(models: readonly ModelDescriptor[], ids: readonly string[]): ModelDescriptor[] {
  return ids.flatMap((id) => models.find((model) => model.id === id) ?? []);
}
