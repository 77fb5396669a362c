/*
 * Checks how `dbService` turns records into requests and rows back into records, with the host
 * replaced by a single mock. A test queues the host's reply, calls a method, and then looks at the
 * result or at the payload that reached the mock. The mock is shared by all tests, so its replies
 * and recorded calls are cleared after each one.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ConversationRow, MessageRow, ProjectFileRow } from '../../common/bridge/bridgeTypes';
import type { Message } from '../foundation/records/message';
import { dbService } from './dbService';

/**
 * Receives the channel as its first argument and the payload as its second.
 */
const invoke = vi.fn();

// Stubbed anew for each test, because one of them replaces `window`. The bridge is looked up at
// every call, so this works although `dbService` is already imported.
beforeEach(() => vi.stubGlobal('window', { desktopBridge: { invoke } }));
// Also drops queued replies that a test didn't use, which would otherwise answer the next one.
afterEach(() => invoke.mockReset());

/**
 * Answers one request only. A further one would get undefined, which `invokeDbChannel` rejects.
 */
const answer = (data: unknown) => invoke.mockResolvedValueOnce({ success: true, data });
/**
 * The payload of the test's first request, even after later ones.
 */
const sent = () => invoke.mock.calls[0]?.[1];

/**
 * The mention's range fits the content: characters 4 up to, but not including, 8 of "Ask Mail
 * about it" are "Mail".
 */
const MESSAGE: Message = {
  id: 'm1',
  conversationId: 'c1',
  role: 'assistant',
  content: 'Ask Mail about it',
  modelId: 'cloud-x',
  status: 'complete',
  attachments: [
    { id: 'a1', fileName: 'a.png', mimeType: 'image/png', sizeBytes: 3, url: 'data:,', thumbnailBase64: null },
  ],
  pastedBlocks: null,
  connectorReferences: [
    { version: 1, refId: 'r', connectionId: 'c', connectorId: 'mail', displayName: 'Mail', start: 4, end: 8 },
  ],
  contentBlocks: [{ type: 'text', blockId: 'b1', text: 'Ask Mail about it', isStreaming: false }],
  parentId: null,
  createdAt: '2026-01-01T00:00:00.000Z',
  meta: { promptTokens: 1, completionTokens: 2, timeToFirstTokenMs: 0, totalTimeMs: 4 },
};

/** Returns the row that the host stores for a message. */
function storedRow({ attachments, ...row }: Record<string, unknown>): MessageRow {
  // Attachments are sent as a list but come back as JSON text in another column. The other columns
  // return just as they were sent.
  return { ...row, attachments_json: JSON.stringify(attachments), deleted_at: null } as unknown as MessageRow;
}

describe('a failing request', () => {
  test('without a host names its channel', async () => {
    vi.stubGlobal('window', {});
    expect(dbService.isAvailable).toBe(false);
    await expect(dbService.projects.list()).rejects.toThrow(/^\[database\.service\].*channel: db:projects:list/);
    // The same failure doesn't reject here, since `settings.get` catches it and returns the
    // default.
    await expect(dbService.settings.get('x', 5)).resolves.toBe(5);
  });

  test('rejects with the message of the host', async () => {
    // The second reply has no message, so the error falls back to a text with the channel.
    invoke.mockResolvedValueOnce({ success: false, error: 'disk full' }).mockResolvedValueOnce({ success: false });
    await expect(dbService.projects.list()).rejects.toThrow('disk full');
    await expect(dbService.projects.list()).rejects.toThrow('Database operation failed: db:projects:list');
  });
});

test('a message is read as it was written', async () => {
  // The reply is built from the request itself, so the message passes through both conversions,
  // and a field lost in either one fails the test.
  invoke.mockImplementationOnce(async (_, row) => ({ success: true, data: storedRow(row) }));
  await expect(dbService.messages.create(MESSAGE)).resolves.toEqual(MESSAGE);
});

describe('the meta column of a message', () => {
  // In the first case, characters 4 to 8 are "mail" instead of "Mail", so a difference in case is
  // enough to drop the mention.
  test.each([
    {
      rule: 'drops a mention that no longer matches the text',
      meta: { client: { connectorReferences: MESSAGE.connectorReferences } },
      content: 'Ask mail',
      expected: [null, null],
    },
    {
      rule: 'may contain only the meta, as in early versions',
      meta: { promptTokens: 3 },
      content: '',
      expected: [{ promptTokens: 3 }, null],
    },
    { rule: 'may be damaged', meta: undefined, content: '', expected: [null, null] },
  ])('$rule', async ({ meta, content, expected }) => {
    // `JSON.stringify(undefined)` gives undefined, so the last case stores "{", which can't be
    // parsed.
    answer([{ id: 'm1', content, meta: JSON.stringify(meta) ?? '{', content_blocks: '{', attachments_json: '' }]);
    const [message] = await dbService.messages.listByConversation('c1');
    expect([message?.meta, message?.connectorReferences]).toEqual(expected);
    expect(message).toMatchObject({ contentBlocks: null, attachments: [] });
  });

  test('is written only if the change includes it', async () => {
    answer(null);
    await dbService.messages.update('m1', { status: 'stopped' });
    expect(sent()).toEqual({ id: 'm1', input: { status: 'stopped' } });
    answer(null);
    await dbService.messages.update('m1', { meta: null, connectorReferences: [] });
    // Mentions have no column of their own. An empty list adds nothing to `meta`, which stays
    // null.
    expect(invoke.mock.calls[1]?.[1]).toEqual({ id: 'm1', input: { meta: null } });
  });
});

test('invalid columns of a conversation are replaced with defaults', async () => {
  // A pinned value of 2 counts as false although it is truthy, and the number in `models` is
  // dropped without losing "a".
  const row = { id: 'c1', storage_scope: null, kind: 'other', pinned: 2, models: '[1,"a"]', field_versions: '[]' };
  answer([row as unknown as ConversationRow]);
  await expect(dbService.conversations.list()).resolves.toMatchObject([
    { storageScope: 'cloud', kind: 'chat', pinned: false, models: ['a'], fieldVersions: {} },
  ]);
});

test('a partial change leaves out undefined fields, but not null', async () => {
  answer(null);
  await expect(dbService.conversations.update('c1', { projectId: null, starred: true })).resolves.toBeNull();
  // Null has to reach the host, since it is what takes the conversation out of its project.
  expect(sent()).toEqual({ id: 'c1', input: { project_id: null, starred: 1 } });
});

// Each emoji takes two UTF-16 units, so nine have a `length` of 18. Compared with `char_count` 10,
// that would hide the cut; counting code points gives 9.
test.each([
  ['🙂'.repeat(10), false],
  ['🙂'.repeat(9), true],
])('a file of 10 characters with the stored text %j is truncated: %j', async (extracted_text, isCut) => {
  answer([{ file_name: 'a.txt', char_count: 10, extracted_text } as ProjectFileRow]);
  const [file] = await dbService.projectFiles.list('p1');
  expect(file?.contextTruncated).toBe(isCut);
});

test('a provider is stored as enabled unless it was switched off', async () => {
  // Stays in place for both requests, unlike the replies of `answer`.
  invoke.mockResolvedValue({ success: true });
  const config = { id: 'pc-openai', provider: 'openai', apiKey: 'k', isVerified: true };
  await dbService.providers.upsert(config);
  await dbService.providers.upsert({ ...config, enabled: false });
  expect(invoke.mock.calls.map(([, row]) => row.enabled)).toEqual([1, 0]);
});
