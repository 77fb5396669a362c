import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { setClockAhead } from '../../foundation/api/setClockAhead.testing';
import { useImStore } from '../imStore';

test("an unsent message has the cloud's time even if the clock of this machine is an hour ahead", async () => {
  setClockAhead(3600);
  useImStore.setState({
    ownerId: 'ann',
    session: { scope: 'cloud|ann', accountId: 'ann' } as never,
    viewer: { id: 'ann' } as never,
    conversations: {
      c1: { id: 'c1', kind: 'direct', peer: { kind: 'user' }, capabilities: ['message.send'] } as never,
    },
  });
  expect(await useImStore.getState().sendText('c1', 'Hello')).toBe(true);
  const item = useImStore.getState().messageWindows.c1?.items[0];
  const createdAt = item?.kind === 'outgoing' ? item.createdAt : '';
  expect(Math.abs(Date.now() - 3_600_000 - Date.parse(createdAt))).toBeLessThan(600_000);
});
