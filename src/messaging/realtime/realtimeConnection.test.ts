import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { parseRfc3339UtcMs } from './parseRfc3339UtcMs';
import { RealtimeConnection, type RealtimeSocket } from './realtimeConnection';

const NOW = Date.parse('2026-03-01T09:00:00Z');
type Listener = (event: object) => void;

class FakeSocket implements RealtimeSocket {
  listeners: Record<string, Listener> = {};
  closed: unknown[] | null = null;
  sent: string[] = [];
  addEventListener(type: string, listener: unknown) {
    this.listeners[type] = listener as Listener;
  }
  send = (text: string) => this.sent.push(text);
  close(...args: unknown[]) {
    this.closed = args;
  }
  emit(type: string, event: object = {}) {
    this.listeners[type]?.(event);
  }
  receive = (frame: object) => this.emit('message', { data: JSON.stringify(frame) });
}

let sockets: FakeSocket[];
let envelopes: unknown[];
let options: ConstructorParameters<typeof RealtimeConnection>[0];
let connection: RealtimeConnection;
const last = () => sockets.at(-1) as FakeSocket;
const ready = (change: object = {}) => ({
  type: 'realtime.ready',
  payload: {
    protocol_version: 1,
    auth_expires_at: '2026-03-01T10:00:00Z',
    reconnect_at: '2026-03-01T09:59:00Z',
    ...change,
  },
});

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  sockets = [];
  envelopes = [];
  options = {
    socketURL: () => 'ws://cloud/ws',
    accessToken: () => 'token',
    createSocket: () => {
      sockets.push(new FakeSocket());
      return last();
    },
    refreshAccessToken: vi.fn(async () => true),
    isOnline: () => true,
    now: Date.now,
    random: () => 1,
    setTimer: (run, delayMs) => setTimeout(run, delayMs) as unknown as number,
    clearTimer: (timer) => clearTimeout(timer),
    onReady: () => {},
    onEnvelope: (envelope) => envelopes.push(envelope),
    onAuthenticationRequired: vi.fn(),
  };
  connection = new RealtimeConnection(options);
  connection.start('ann');
});

afterEach(() => {
  connection.stop();
  vi.useRealTimers();
});

test('a connection signs in, forwards notices once it is ready, and reconnects before the deadline', async () => {
  last().emit('open');
  expect(last().sent).toEqual(['{"type":"auth","payload":{"access_token":"token"}}']);
  last().receive({ type: 'im.changed', payload: {} });
  last().receive(ready());
  last().receive({ type: 'im.changed', payload: {} });
  last().receive({ type: 'im.changed', payload: { id: 1 } });
  expect(envelopes).toEqual([{ type: 'im.changed', payload: {} }]);
  await vi.advanceTimersByTimeAsync(59 * 60_000 - 5_000);
  expect([sockets.length, sockets[0]?.closed]).toEqual([2, [1000, 'scheduled reconnect']]);
});

test.each([
  ['another protocol version', { protocol_version: 2 }],
  ['a time with an offset', { auth_expires_at: '2026-03-01T10:00:00+00:00' }],
  ['30 February', { auth_expires_at: '2027-02-30T10:00:00Z' }],
  ['a token that expires before the reconnect', { auth_expires_at: '2026-03-01T09:30:00Z' }],
  ['an unknown field', { more: 1 }],
])('the socket is closed if its ready message has %s', (_what, change) => {
  last().emit('open');
  last().receive(ready(change));
  expect(last().closed).toEqual([1002, 'invalid realtime.ready']);
});

test('the delay doubles after each failure, up to 30 seconds, and is reset by a successful connection', async () => {
  const delays: number[] = [];
  for (let failure = 0; failure < 7; failure++) {
    const count = sockets.length;
    last().emit('close', { code: 1006 });
    const start = Date.now();
    while (sockets.length === count) await vi.advanceTimersByTimeAsync(500);
    delays.push(Date.now() - start);
  }
  expect(delays).toEqual([1_000, 2_000, 4_000, 8_000, 16_000, 30_000, 30_000]);
  last().emit('open');
  last().receive(ready());
  expect(connection.retryAttempt).toBe(0);
});

test('a refused token is renewed once, and after a second refusal authentication is required', async () => {
  last().emit('close', { code: 4001 });
  await vi.advanceTimersByTimeAsync(1_000);
  last().emit('close', { code: 4001 });
  await vi.advanceTimersByTimeAsync(0);
  expect(options.refreshAccessToken).toHaveBeenCalledOnce();
  expect([connection.state, options.onAuthenticationRequired]).toEqual([
    'authentication-required',
    expect.toSatisfy((call) => vi.mocked(call as () => void).mock.calls.length === 1),
  ]);
});

test('the socket is closed if the server sends nothing for ten seconds', async () => {
  last().emit('open');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(last().closed).toEqual([1013, 'realtime.ready timeout']);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(sockets).toHaveLength(2);
});

test('leap days are valid times, and leap seconds are not', () => {
  const times = ['2024-02-29T00:00:00Z', '2023-02-29T00:00:00Z', '2026-01-01T00:00:60Z', '2026-01-01t00:00:00z'];
  expect(times.map((time) => parseRfc3339UtcMs(time) !== null)).toEqual([true, false, false, false]);
});
