import { expect, test } from 'vitest';
import type { ConnectorConnection } from '../../foundation/api/connectorsApi';
import { rankConnectorMatches } from './rankConnectorMatches';

const apps = [
  ['google-calendar', 'Calendar'],
  ['github', 'GitHub'],
  ['custom', 'Team wiki'],
].map(([connector_id, display_name]) => ({ id: connector_id, connector_id, display_name }) as ConnectorConnection);

test.each([
  ['', ['Calendar', 'GitHub', 'Team wiki']],
  ['GitH', ['GitHub']],
  ['google', ['Calendar']],
  ['zzz', []],
])('"@%s" offers %j', (query, names) => {
  expect(rankConnectorMatches(apps, query).map(({ connection }) => connection.display_name)).toEqual(names);
});

test('only characters of the name are highlighted', () => {
  expect(rankConnectorMatches(apps, 'google')[0]?.nameIndices).toEqual([]);
  expect(rankConnectorMatches(apps, 'git')[0]?.nameIndices).toEqual([0, 1, 2]);
});
