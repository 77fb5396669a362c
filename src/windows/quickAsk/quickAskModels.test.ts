/*
 * Checks which model gets a question, and how the picker divides the same catalogue into lists.
 * The cases share `CATALOG`, so a model added to it can change what several of them expect.
 */
import { expect, test } from 'vitest';
import type { ModelDescriptor } from '../../foundation/records/model';
import { listPickerModels } from '../modelPicker/modelPickerLists';
import { pickQuickAskModel } from './quickAskModels';

const model = (id: string, more: Partial<ModelDescriptor> = {}) =>
  ({ id, displayName: id, provider: 'openai', source: 'cloud', ...more }) as ModelDescriptor;

/**
 * `mine` and `locked` both need the user's key, but the tests name only `mine` as available.
 */
const CATALOG = [
  model('mine', { source: 'api-key', provider: 'mistral' }),
  model('locked', { source: 'api-key' }),
  model('claude', { provider: 'anthropic' }),
  model('gpt'),
  model('cloud-gpt-5.6-luna'),
  model('off', { defaultEnabled: false }),
  model('cloud-gpt-6-astra'),
  model('image', { modelKind: 'image' }),
];

test.each([
  ['the first preferred one', ['mine', 'claude'], 'mine'],
  ['the next when the first is an image model', ['image', 'claude'], 'claude'],
  ['the next when the first has no key', ['locked', 'claude'], 'claude'],
  ['the default when the others are switched off or hidden', ['off', 'cloud-gpt-6-astra', ''], 'cloud-gpt-5.6-luna'],
])('a question goes to %s', (_case, preferredIds, expected) => {
  expect(pickQuickAskModel(CATALOG, preferredIds, ['mine'])?.id).toBe(expected);
});

test('without an eligible model, none is chosen', () => {
  expect(pickQuickAskModel([model('off', { defaultEnabled: false })], ['off'], [])).toBeUndefined();
});

test('the picker lists each model that can be asked exactly once', () => {
  const lists = listPickerModels({
    catalog: CATALOG,
    pinnedModelIds: ['claude', 'mine', 'off', 'gone', 'gpt'],
    availableApiModelIds: ['mine'],
  });
  // The lists come in the order in which `listPickerModels` writes them: pinned, own key, other
  // cloud models.
  const ids = Object.values(lists).map((list: ModelDescriptor[]) => list.map(({ id }) => id));
  // `mine` is pinned but stays with the API key models, `off` can't be asked, and `gone` isn't in
  // the catalogue.
  expect(ids).toEqual([['claude', 'gpt'], ['mine'], ['cloud-gpt-5.6-luna']]);
});
