import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MascotActivityUpdate } from '../../../common/bridge/bridgeTypes';
import { isCurrentMascotActivityTurn, refreshMascotActivity } from '../../foundation/mascotActivity';
import { createMascotTurnActivity } from './mascotTurnActivity';

const invoke = vi.fn(async (_channel: string, _update: MascotActivityUpdate) => ({ success: true }));
/** What was sent to the mascot: activity, status and preview. */
const told = () =>
  invoke.mock.calls.map(([, { activity, presentation }]) => [activity, presentation?.status, presentation?.detail]);

beforeEach(() => {
  vi.useFakeTimers();
  invoke.mockClear();
  vi.stubGlobal('window', { desktopBridge: { invoke } });
});
afterEach(() => void vi.useRealTimers());

const startTurn = (turnId: string, titleSource = 'Hi') => {
  const turn = createMascotTurnActivity({ turnId, conversationId: 'c', titleSource });
  turn.startThinking();
  return turn;
};

test('the reply is sent as a preview at most every 180 ms, and once more when the turn ends', () => {
  const turn = startTurn('t1');
  turn.deepenThinking();
  for (const piece of ['Hel', 'lo ', 'you']) turn.appendResponse(piece);
  vi.advanceTimersByTime(179);
  expect(told()).toHaveLength(2);
  vi.advanceTimersByTime(1);
  turn.appendResponse('!');
  turn.deepenThinking();
  vi.advanceTimersByTime(500);
  turn.complete();
  turn.stop();
  expect(told()).toEqual([
    ['thinking', 'thinking', null],
    ['deep-thinking', 'thinking', null],
    ['executing', 'responding', 'Hello you'],
    ['executing', 'thinking', null],
    ['done', 'completed', 'Hello you!'],
  ]);
});

test('a newer turn replaces the earlier one of its conversation, and only the newer one is sent again', () => {
  const first = startTurn('t1', '```\ncode\n```');
  const second = startTurn('t2');
  first.stop();
  expect(isCurrentMascotActivityTurn('c', 't2')).toBe(true);
  invoke.mockClear();
  refreshMascotActivity();
  expect(invoke.mock.calls.map(([, update]) => update.turnId)).toEqual(['t2']);
  second.fail();
  expect(isCurrentMascotActivityTurn('c', 't2')).toBe(false);
  refreshMascotActivity();
  expect(told()).toHaveLength(2);
});

test('a turn whose question is only code is called "Chat"', () => {
  startTurn('t1', '```\ncode\n```');
  expect(invoke.mock.lastCall?.[1].presentation?.title).toBe('Chat');
});
