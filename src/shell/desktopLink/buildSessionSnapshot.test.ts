import { expect, test } from 'vitest';
import type { ModelDescriptor } from '../../foundation/records/model';
import { buildSessionSnapshot } from './buildSessionSnapshot';

const model = (id: string, more: Partial<ModelDescriptor> = {}) =>
  ({ id, displayName: id, provider: 'openai', source: 'api-key', ...more }) as ModelDescriptor;

test('stays within the limits of the host, and drops unusable models first', () => {
  const usable = model('usable');
  const tooLong = model('too-long', { displayName: 'x'.repeat(257) });
  const catalog = [tooLong, ...Array.from({ length: 600 }, (_, index) => model(`locked-${index}`)), usable];
  const snapshot = buildSessionSnapshot({
    catalog,
    usableTextModels: [tooLong, usable],
    pinnedModelIds: ['x'.repeat(257), ...catalog.map(({ id }) => id)],
    currentModel: model('an-image-model', { modelKind: 'image' }),
    look: undefined,
  });
  expect(snapshot.catalog).toHaveLength(500);
  expect(snapshot.catalog[0]).toMatchObject({ id: 'usable' });
  expect(snapshot.availableApiModelIds).toEqual(['too-long', 'usable']);
  expect(snapshot.pinnedModelIds).toHaveLength(500);
  expect(snapshot.currentModelId).toBe('usable');
});
