/*
 * Tests when an automatic memory counts as a duplicate of another, and the order in which memories
 * are listed. Both use one base record, so each case states just what differs from it.
 */
import { describe, expect, test } from 'vitest';
import type { Memory } from '../../foundation/records/memory';
import { isDuplicateAutoMemory, sortMemoriesNewestFirst } from './memoryRecords';

/**
 * The id starts with "mem_", which marks a memory that isn't in the cloud yet, and the curly
 * quotes test the comparison of contents.
 */
function memory(changes: Partial<Memory>): Memory {
  return {
    id: 'mem_1',
    scopeType: 'global',
    category: 'tools',
    content: 'Uses “Vim”',
    source: 'auto',
    projectId: null,
    conversationId: null,
    sourceConversationId: null,
    relatedConversationIds: [],
    conversationCount: 0,
    createdAt: '2026-01-01T00:00:00.000Z',
    updatedAt: '2026-01-01T00:00:00.000Z',
    ...changes,
  };
}

describe('isDuplicateAutoMemory', () => {
  test.each([
    ['the same words in other quotes and spaces', { content: ' uses  "vim" ' }, true],
    ['other words', { content: 'Uses Emacs' }, false],
    ['a memory that the user typed', { source: 'manual' }, false],
    ['a memory with an id from the cloud', { id: 'c0ffee' }, false],
    ['a memory of one conversation', { scopeType: 'conversation', conversationId: 'c1' }, false],
    ['the memory itself', { id: 'mem_1' }, false],
  ] as const)('of %s is %3$j', (_, changes, expected) => {
    // The candidate gets an id of its own, because a memory is no duplicate of itself. The last
    // case sets it back to "mem_1" to show this.
    expect(isDuplicateAutoMemory(memory({ id: 'mem_2', ...changes }), memory({}))).toBe(expected);
  });
});

// The first two share their updatedAt, so createdAt decides between them.
test('memories are sorted by their last change, then by their creation', () => {
  const older = memory({ id: 'older' });
  const newer = memory({ id: 'newer', createdAt: '2026-01-02T00:00:00.000Z' });
  const changed = memory({ id: 'changed', updatedAt: '2026-02-01T00:00:00.000Z' });
  expect(sortMemoriesNewestFirst([older, newer, changed]).map(({ id }) => id)).toEqual(['changed', 'newer', 'older']);
});
