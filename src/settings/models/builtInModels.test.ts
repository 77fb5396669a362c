/*
 * Compares two separate descriptions of the same models, so that a change to one without the other
 * fails.
 */
import { expect, test } from 'vitest';
import { MODEL_CATALOG } from '../../chat/models/modelCatalog';
import { OWN_KEY_PROVIDER_ENTRIES } from '../../chat/providers/providers';
import { BUILT_IN_MODELS } from './builtInModels';

test('the settings describe every model that needs a key, with the same facts as the catalogue', () => {
  const providers: string[] = OWN_KEY_PROVIDER_ENTRIES.map(([id]) => id);
  const openedByKey = MODEL_CATALOG.filter(
    ({ source, provider }) => source === 'api-key' && providers.includes(provider),
  );
  // A model that the settings lack becomes undefined here, which fails the comparison.
  const named = openedByKey.map(({ id }) => BUILT_IN_MODELS.find(({ modelId }) => modelId === id));
  // Pairs are compared by position, with the catalogue's maxTokens expected as contextWindow.
  expect(named).toMatchObject(
    openedByKey.map(({ provider, displayName, maxTokens }) => ({ provider, displayName, contextWindow: maxTokens })),
  );
});
