import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MascotActivityUpdate } from '../../../common/bridge/bridgeTypes';
import { isCurrentMascotActivityTurn, refreshMascotActivity } from '../../foundation/mascotActivity';
import { createMascotTurnActivity } from './mascotTurnActivity';

const invoke = vi.fn(async (_channel: string, _update: MascotActivityUpdate) => ({ success: true }));
/** What the mascot was told: activity, status and preview. */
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

test('many pieces of a reply make one preview every 180 ms, and the end tells the last words', () => {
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

test('a newer turn takes the conversation over, and only it is told again', () => {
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

test('a turn about nothing but code is called "Chat"', () => {
  startTurn('t1', '```\ncode\n```');
  expect(invoke.mock.lastCall?.[1].presentation?.title).toBe('Chat');
});
