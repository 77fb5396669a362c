import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { pause } from '../../../foundation/async/pause';
import type { AgentDefinition, AgentVersion } from '../../wire/agents';
import type { AgentVersionWindow } from '../agentState';
import { useImAgentStore } from '../agentStore';
import { testVersion } from '../agentVersion.testing';
import { AgentPage } from './AgentPage';

const definition = { id: 'a1', name: 'Ada', description: '', status: 'active', active_version_id: 'v1', revision: 1 };
const created = { id: 'v1', definition_id: 'a1', version_number: 1, created_at: '2027-01-01T00:00:00Z' };
const versions: AgentVersionWindow = {
  items: [{ ...testVersion, ...created } as unknown as AgentVersion],
  nextCursor: null,
  hasMore: false,
  status: 'ready',
  failure: null,
};

beforeEach(() =>
  useImAgentStore.setState({
    status: 'ready',
    definitions: { a1: definition as AgentDefinition },
    versionWindows: {},
    loadAgentDetail: async () => true,
  }),
);

test('a new version begins with the current instructions, even if they load late, and has a size limit', async () => {
  const { getByRole, getByText } = await render(<AgentPage definitionId="a1" />);
  const open = getByRole('button', { name: 'New version' });
  await expect.element(open).toBeDisabled();
  useImAgentStore.setState({ versionWindows: { a1: versions } });
  await open.click();
  const prompt = getByRole('textbox');
  await expect.element(prompt).toHaveValue('Be kind.');
  await prompt.fill('你'.repeat(22_000));
  await expect.element(getByText('-464')).toBeVisible();
  await expect.element(getByRole('button', { name: 'Save and activate version' })).toBeDisabled();
});

test('a new version that is cancelled while it is being saved is not activated', async () => {
  let answer = (_versionId: string) => {};
  const appendVersion = () => new Promise<string>((resolve) => (answer = resolve));
  const activateVersion = vi.fn(async () => true);
  useImAgentStore.setState({ versionWindows: { a1: versions }, appendVersion, activateVersion });
  const { getByRole } = await render(<AgentPage definitionId="a1" />);
  await getByRole('button', { name: 'New version' }).click();
  await getByRole('textbox').fill('Be rude.');
  await getByRole('button', { name: 'Save and activate version' }).click();
  await getByRole('button', { name: 'Cancel' }).click();
  answer('v2');
  await pause(0);
  expect(activateVersion).not.toHaveBeenCalled();
});
