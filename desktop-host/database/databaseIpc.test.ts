/*
 * Runs the database channels against a real test profile, with test channels in place of the
 * windows. The tests follow the access of a page from closed to authorized and back, including
 * requests that fail or are overtaken by a revocation. The last two cover what happens behind an
 * open channel: repair of the search index, passing of arguments and reporting of errors. Apart
 * from the authorization itself, a call needs a successful AUTHORIZE before it.
 */
import { expect, test, vi } from 'vitest';
import { createTestChannels } from '../createTestChannels.testing';
import { registerDatabaseIpc } from './databaseIpc';
import type { ProfileIdentity } from './localProfileRepository';
import { openTestProfile } from './openTestProfile.testing';

const AUTHORIZE = 'db:local-profile:authorize';
const CLOSED = { success: false, error: 'Local profile access has not been authorized' };
const ANNA: ProfileIdentity = { accountId: 'anna', authority: 'home' };

/**
 * The identity function stands for the session. By default it confirms Anna at once, and tests
 * replace it to change or delay the answer.
 */
function openChannels(getCurrentDesktopIdentity: () => Promise<ProfileIdentity | null> = async () => ANNA) {
  const repositories = openTestProfile();
  const channels = createTestChannels();
  registerDatabaseIpc({ ...channels, repositories, getCurrentDesktopIdentity, allowAuthorityBackfill: true });
  return { ...channels, repositories };
}

test('all channels reject other windows, frames inside the page, and pages that are not authorized', async () => {
  const { call, callFrom, getChannels } = openChannels();
  const channels = getChannels();
  // A fixed number, so that adding or removing a channel makes this test fail until the number is
  // adapted. It also guards the loops below against passing on an empty list.
  expect(channels).toHaveLength(82);
  // AUTHORIZE is left out because a page must be able to call it while everything else is closed.
  // The argument 'x' suits few channels, but the check comes before the arguments are used.
  for (const channel of channels.filter((name) => name !== AUTHORIZE)) {
    expect(await call(channel, 'x'), channel).toEqual(CLOSED);
  }

  expect(await call(AUTHORIZE, 'anna')).toEqual({ success: true, data: true });
  // The main page is authorized by now, so these rejections depend on the sender alone.
  for (const channel of channels) {
    expect(await callFrom('quick-ask', channel, 'anna'), channel).toMatchObject({ success: false });
    expect(await callFrom('subFrame', channel, 'anna'), channel).toMatchObject({ success: false });
  }
  expect(await call('db:projects:list')).toEqual({ success: true, data: [] });
});

test.each([
  { request: 'for another account', expected: 'ben', error: 'does not match the expected account' },
  { request: 'without a session', expected: 'anna', identity: null, error: 'session is required' },
  { request: 'for a blank account', expected: ' ', error: 'Invalid expected Desktop account id' },
  { request: 'without an account', expected: undefined, error: 'Invalid expected Desktop account id' },
])('a request $request ends the access that the page had', async ({ expected, identity, error }) => {
  // Changed after the first authorization, which has to succeed so that there is access to lose.
  let current: ProfileIdentity | null = ANNA;
  const { call } = openChannels(async () => current);
  await call(AUTHORIZE, 'anna');
  // A case without an identity leaves it undefined and keeps Anna's session, whereas null means
  // that there is no session.
  if (identity !== undefined) current = identity;

  expect(await call(AUTHORIZE, expected)).toEqual({ success: false, error: expect.stringContaining(error) });
  expect(await call('db:projects:list')).toEqual(CLOSED);
});

test('a profile stays closed without an account, and if it belongs to another account', async () => {
  const { call, repositories } = openChannels();
  // The request succeeds for a profile without an owner, but a success without an account doesn't
  // open the channels.
  expect(await call(AUTHORIZE, null)).toEqual({ success: true, data: true });
  expect(await call('db:projects:list')).toEqual(CLOSED);

  // Binds the profile to Ben directly, past the channels. Anna's request then completes with data
  // false, which is an answer and not an error.
  repositories.localProfile.authorizeProfile({ ...ANNA, accountId: 'ben' }, { allowAuthorityBackfill: false });
  expect(await call(AUTHORIZE, 'anna')).toEqual({ success: true, data: false });
  expect(await call('db:projects:list')).toEqual(CLOSED);
});

test('an authorization fails if the access of the page is revoked in the meantime', async () => {
  // Replaced by the promise's resolve function once the handler asks for the identity, so the test
  // decides when the session answers.
  let answer = (_: ProfileIdentity) => {};
  const { call, mainLease } = openChannels(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  const request = call(AUTHORIZE, 'anna');
  // Falls between the question and the answer: the handler is still waiting for the identity,
  // which is valid when it arrives.
  mainLease.revoke();
  answer(ANNA);
  expect(await request).toEqual({
    success: false,
    error: 'Local profile authorization request is no longer current',
  });
  expect(await call('db:projects:list')).toEqual(CLOSED);
});

test('a damaged search index is rebuilt when it is needed', async () => {
  const { call, repositories } = openChannels();
  // Unsafe mode is needed because the statement writes to an internal table of the search index.
  const damageIndex = (place: string) =>
    repositories.db.unsafeMode().exec(`UPDATE messages_fts_data SET block = x'ff' WHERE id ${place}`);
  await call(AUTHORIZE, 'anna');
  await call('db:conversations:create', { id: 'c' });
  await call('db:messages:create', { id: 'm', conversation_id: 'c', role: 'user', content: 'Which cheese melts?' });
  // Damages the index before a write, and further down before a search, since either can be the
  // first to notice it.
  damageIndex('= 10');
  const create = { id: 'n', conversation_id: 'c', role: 'user', content: 'Which bread?' };
  const stored = await call('db:messages:persist-local-create', { create, duplicateUpdate: [], syncLog: null });
  expect(stored).toMatchObject({ data: { id: 'n' } });
  damageIndex('> 10');
  // The message is found although its index entries were overwritten, because the rebuild reads
  // the messages themselves.
  expect(await call('db:messages:search', { query: 'cheese' })).toMatchObject({ data: [{ id: 'm' }] });
});

test('channels pass on all arguments, and return the message of an error', async () => {
  // Keeps the expected errors out of the test output and records them for the last check.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { call } = openChannels();
  await call(AUTHORIZE, 'anna');

  await call('db:conversations:create', { id: 'c', title: 'Old' });
  expect(await call('db:conversations:update', { id: 'c', input: { title: 'New' } })).toMatchObject({
    data: { title: 'New' },
  });
  await call('db:sync-log:append', { table_name: 'chat.messages', row_id: 'm', operation: 'DELETE' });
  // Takes two separate arguments, unlike the channels that take one object.
  expect(await call('db:sync-log:unsynced-prefix', 'chat.', 10)).toMatchObject({ data: [{ row_id: 'm' }] });
  expect(await call('db:settings:get', { key: 'theme', defaultValue: 'dark' })).toMatchObject({ data: 'dark' });

  // The array turns into the same text when it is used as a string, so it must be refused like the
  // plain key.
  for (const key of ['cloudBoundAccountId', ['cloudBoundAccountId']]) {
    expect(await call('db:settings:get', { key })).toMatchObject({ success: false });
  }
  expect(await call('db:conversations:create', { id: 'c' })).toEqual({
    success: false,
    error: 'UNIQUE constraint failed: conversations.id',
  });
  expect(log).toHaveBeenCalledWith('[db:ipc]', 'UNIQUE constraint failed: conversations.id');
});
