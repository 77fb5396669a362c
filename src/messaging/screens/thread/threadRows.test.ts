import { expect, test } from 'vitest';
import type { ImWindowItem } from '../../imState';
import type { ImTimelineEvent } from '../../wire/timeline';
import { countMessagesAfter, threadRows } from './threadRows';

const message = (sequence: number, sender: string, time: string): ImWindowItem =>
  ({
    kind: 'server',
    message: {
      id: `m${sequence}`,
      client_message_id: `c${sequence}`,
      timeline_seq: String(sequence),
      sender: { id: sender, is_you: sender === 'me' },
      created_at: `2026-03-${time}:00Z`,
    },
  }) as ImWindowItem;
const outgoing = { kind: 'outgoing', clientMessageId: 'out', sender: { id: 'me' }, createdAt: '2026-03-02T11:31:00Z' };
const pinned = (sequence: number) =>
  ({
    event_id: `e${sequence}`,
    timeline_seq: String(sequence),
    occurred_at: '2026-03-02T11:00:00Z',
    payload: { service: { kind: 'im.group.message_pinned' } },
  }) as ImTimelineEvent;

test('messages, days and Group events are in the order of the timeline', () => {
  const items = [
    message(9, 'robin', '01T11:00'),
    message(10, 'robin', '02T11:00'),
    message(12, 'robin', '02T11:04'),
    message(13, 'robin', '02T11:30'),
    message(14, 'me', '02T11:30'),
    outgoing as ImWindowItem,
  ];
  const rows = threadRows(items, [pinned(3), pinned(11)], true);
  const looks = rows.map((row) =>
    row.kind === 'message' ? `${row.key}${row.isFirst ? ' first' : ''}${row.isLast ? ' last' : ''}` : row.kind,
  );
  expect(looks).toEqual([
    'c9 first last',
    'day',
    'c10 first last',
    'service',
    'c12 first last',
    'c13 first last',
    'c14 first',
    'out last',
  ]);
  expect(threadRows(items, [pinned(3)])[0]?.kind).toBe('service');
  expect(countMessagesAfter(rows, 'c10')).toBe(2);
});
