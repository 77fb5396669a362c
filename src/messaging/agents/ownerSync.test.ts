import { expect, test, vi } from 'vitest';
import { useImAgentStore } from './agentStore';
import { applyImAgentOwnerSyncBatch } from './ownerSync';

// The tests are built without Messages, so that no account could use Agents.
vi.mock('./agentScope', async (original) => ({ ...(await original<object>()), resolveAgentOwnerScope: () => ({}) }));

test('an Agent that could not be reloaded is tried again with the next announcement', async () => {
  const loadAgentDetail = vi.fn(async (_id: string) => false);
  useImAgentStore.setState({ ownerId: 'ann', loadAgentDetail });
  const announce = (id: string, accountSeq: string) => {
    const payload = { definition_id: id, revision: 2, reason: 'paused' as const };
    applyImAgentOwnerSyncBatch({ accountId: 'ann', invalidations: [{ kind: 'definition', payload, accountSeq }] });
  };
  const triesFor = (id: string) => loadAgentDetail.mock.calls.filter(([asked]) => asked === id).length;

  vi.useFakeTimers();
  announce('writer', '1');
  await vi.runAllTimersAsync();
  expect(triesFor('writer')).toBe(3);
  announce('reader', '2');
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  expect(triesFor('writer')).toBeGreaterThan(3);
});
