/*
 * Runs the record store against a real IndexedDB, with three letters written afresh before each
 * test. Covers lookups by index, rollback, durability and the error when the database is
 * unavailable.
 */
import { deleteDB } from 'idb';
import { beforeEach, expect, test, vi } from 'vitest';
import { createRecordStore } from './createRecordStore';

const letters = createRecordStore({
  database: 'letters-test',
  store: 'letters',
  indexes: { sender: 'sender', 'sender-year': ['sender', 'year'] },
  unavailable: 'No letters here',
});
/**
 * Returns primary keys, which are the `id` values, in ascending order for one sender.
 */
const idsOf = (sender: string) => letters.read((records) => records.index('sender').getAllKeys(sender));

// This store does not set `staysOpen`, so each run closes its connection and leaves none to hold
// up the deletion. The first write then creates the database and its indexes again.
beforeEach(async () => {
  await deleteDB('letters-test');
  await letters.write(async (records) => {
    await records.add({ id: 'a', sender: 'ann', year: 1 });
    await records.add({ id: 'b', sender: 'ann', year: 2 });
    await records.add({ id: 'c', sender: 'ben', year: 2 });
  });
});

test('records are found by each index', async () => {
  expect(await idsOf('ann')).toEqual(['a', 'b']);
  expect(await letters.read((records) => records.index('sender-year').get(['ann', 2]))).toMatchObject({ id: 'b' });
});

// The two failures differ for the rollback: a rejected promise leaves the transaction to be
// aborted, while a failed request makes it abort by itself.
test.each([
  { reason: 'the work fails', fail: () => Promise.reject(new Error('stop')), error: 'stop' },
  {
    reason: 'an id already exists',
    fail: (records: { add(value: unknown): Promise<unknown> }) => records.add({ id: 'c' }),
    error: 'exists',
  },
])('nothing is written if $reason halfway', async ({ fail, error }) => {
  // The delete succeeds before the failure, so finding 'a' afterwards proves that it was undone.
  const change = letters.write(async (records) => {
    await records.delete('a');
    await fail(records);
  });
  await expect(change).rejects.toThrow(error);
  expect(await idsOf('ann')).toEqual(['a', 'b']);
});

test('a write ends only when it is on the disk', async () => {
  expect(await letters.write(async (records) => records.transaction.durability)).toBe('strict');
});

test('without IndexedDB the error has the text of the caller', async () => {
  vi.stubGlobal('indexedDB', undefined);
  await expect(idsOf('ann')).rejects.toThrow('No letters here');
});
