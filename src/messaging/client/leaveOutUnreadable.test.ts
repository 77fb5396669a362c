import { expect, test, vi } from 'vitest';
import { boolean, list, nonEmptyText, record } from '../wire/wireRules';
import { leaveOutUnreadable } from './leaveOutUnreadable';

test('an invalid record is left out, and the rest of the page is kept', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const item = record({ id: nonEmptyText });
  const rule = record({ page: record({ items: list(item), has_more: boolean }) });
  const read = leaveOutUnreadable((value) => rule(value, 'reply'), { page: { items: item } });
  const reply = (ids: string[], has_more: unknown = false) => ({
    page: { items: ids.map((id) => ({ id })), has_more },
  });

  const good = reply(['a', 'b']);
  expect(read(good)).toBe(good);
  expect(read(reply(['a', '', 'c'], true))).toEqual(reply(['a', 'c'], true));
  expect(() => read(reply(['a', ''], 'yes'))).toThrow('reply.page.items[1].id');
});
