import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { AgentDefinition, AgentVersion } from '../../wire/agents';
import { useImAgentStore } from '../agentStore';
import { testVersion } from '../agentVersion.testing';
import { AgentPage } from './AgentPage';

test('a new version begins with the current instructions, even if they load late, and has a size limit', async () => {
  const definition = { id: 'a1', name: 'Ada', description: '', status: 'active', active_version_id: 'v1', revision: 1 };
  const version = {
    ...testVersion,
    id: 'v1',
    definition_id: 'a1',
    version_number: 1,
    created_at: '2027-01-01T00:00:00Z',
  };
  useImAgentStore.setState({
    status: 'ready',
    definitions: { a1: definition as AgentDefinition },
    versionWindows: {},
    loadAgentDetail: async () => true,
  });
  const { getByRole, getByText } = await render(<AgentPage definitionId="a1" />);
  const open = getByRole('button', { name: 'New version' });
  await expect.element(open).toBeDisabled();
  const items = [version as unknown as AgentVersion];
  useImAgentStore.setState({
    versionWindows: { a1: { items, nextCursor: null, hasMore: false, status: 'ready', failure: null } },
  });
  await open.click();
  const prompt = getByRole('textbox');
  await expect.element(prompt).toHaveValue('Be kind.');
  await prompt.fill('你'.repeat(22_000));
  await expect.element(getByText('-464')).toBeVisible();
  await expect.element(getByRole('button', { name: 'Save and activate version' })).toBeDisabled();
});
