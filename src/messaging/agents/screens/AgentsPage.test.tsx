/*
 * Checks in a real browser that a list end which scrolls into view repeatedly keeps asking for
 * more, even when earlier requests added nothing.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { AgentDefinition } from '../../wire/agents';
import { useImAgentStore } from '../agentStore';
import { AgentsPage } from './AgentsPage';

test('more Agents are requested again whenever the end of the list comes into view', async () => {
  const loadMoreDefinitions = vi.fn(async () => {});
  const ids = Array.from({ length: 50 }, (_, index) => `agent-${index}`);
  const definitions = ids.map((id) => [id, { id, name: id, status: 'active' } as AgentDefinition]);
  useImAgentStore.setState({
    status: 'ready',
    definitions: Object.fromEntries(definitions),
    definitionOrder: ids,
    hasMoreDefinitions: true,
    loadMoreDefinitions,
  });
  await render(<AgentsPage />);
  let isAtEnd = false;
  // `waitFor` repeats this callback until the expectation holds. Each attempt flips between the
  // bottom and the top of the page, so the end of the list leaves the view and enters it again.
  await vi.waitFor(() => {
    isAtEnd = !isAtEnd;
    window.scrollTo(0, isAtEnd ? document.body.scrollHeight : 0);
    expect(loadMoreDefinitions.mock.calls.length).toBeGreaterThan(1);
  });
});
