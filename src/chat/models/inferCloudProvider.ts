import { PROVIDER_ENTRIES, startingWith } from '../providers/providers';

/**
 * One service may offer the models of many companies. The first pattern that matches a model's id decides who made it.
 */
const MODEL_FAMILIES = startingWith(
  ['openai', 'anthropic', 'nano-banana', 'google', 'xai', 'deepseek', 'kimi', 'doubao', 'zhipu', 'qwen'],
  PROVIDER_ENTRIES,
).map(([provider, { modelIdMark, cloudModelIdMark = modelIdMark }]) => ({ provider, mark: cloudModelIdMark }));

/** The provider key of the product's own models. */
const OWN_PROVIDER = 'zibbo';

/** Returns the provider key of a cloud model. Its id takes precedence over the provider name from the server. */
export function inferCloudProvider(serverProvider: string | undefined, modelId: string): string {
  const id = modelId.toLowerCase();
  const family = MODEL_FAMILIES.find(({ mark }) => mark?.test(id));
  if (family) return family.provider;
  const name = (serverProvider ?? '').toLowerCase();
  const known = PROVIDER_ENTRIES.find(([, { serverNames }]) => serverNames.includes(name));
  return known?.[0] ?? OWN_PROVIDER;
}
