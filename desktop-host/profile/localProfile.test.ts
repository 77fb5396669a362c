import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { ProfileBootstrapState } from '../../common/bridge/bridgeTypes';
import { type Cloud, fail, startCloud } from '../../local-cloud/startCloud';
import { createTestFolder, openTestProfile, reversingEncryption } from '../database/openTestProfile.testing';
import { getProfileAuthority } from '../session/cloudEndpoints';
import { createTestToken } from '../session/createTestToken.testing';
import { hashAccount } from './profileLocation';
import { routeToCloud, SESSION_KEY, signUp, startTestHost } from './startTestHost.testing';

const BOOTSTRAP_STATE = 'desktop-profile:get-bootstrap-state';
const AUTHORIZE = 'db:local-profile:authorize';
const RELAUNCH = 'desktop-profile:relaunch';
const NOT_CURRENT = 'Local profile authorization request is no longer current';
const LIST = 'db:conversations:list';
const NO_SESSION = 'A current authenticated Desktop session is required';
const NOT_AUTHORIZED = 'Local profile access has not been authorized';

let cloud: Cloud;
let anna: { id: string; session: string };
let ben: { id: string; session: string };
let userData: string;
let profileFolder: string;

beforeAll(async () => {
  cloud = await startCloud();
  anna = await signUp(cloud, 'anna@example.org');
  ben = await signUp(cloud, 'ben@example.org');
});
afterAll(() => cloud.close());

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  routeToCloud(cloud);
  userData = createTestFolder();
  profileFolder = join(userData, 'profiles/v1', hashAccount(getProfileAuthority(), anna.id));
});

/** Returns a session with an unsigned token. */
const forgedSession = (accountId: string, exp = 9_999_999_999) =>
  JSON.stringify({ access_token: createTestToken({ sub: accountId, exp }), refresh_token: 'r' });

const success = (data: unknown) => ({ success: true, data });

/** Starts the app after a sign-in. */
async function startSignedIn({ session }: { session: string } = anna) {
  await startTestHost(userData).call('auth-storage:set', SESSION_KEY, session);
  return startTestHost(userData);
}

async function startAuthorized() {
  const host = await startSignedIn();
  expect(await host.call(BOOTSTRAP_STATE)).toEqual(success({ status: 'active', storageKind: 'account' }));
  expect(await host.call(AUTHORIZE, anna.id)).toEqual(success(true));
  return host;
}

function writeAccountDatabase(content: string): void {
  mkdirSync(profileFolder, { recursive: true });
  writeFileSync(join(profileFolder, 'quorvanel.db'), content);
}

/** Overwrites the first page of the account's closed database that contains the text. */
function damagePageWith(text: string): void {
  const file = join(profileFolder, 'quorvanel.db');
  const content = readFileSync(file);
  const page = content.indexOf(text) & ~4095;
  writeFileSync(file, content.fill(7, page, page + 4096));
}

/** Creates the shared database of an older version, bound to an account or to none. */
function writeLegacyDatabase(accountId: string | null, sql = "INSERT INTO pinned_models VALUES ('m', 0, '')"): void {
  const { service, db, localProfile } = openTestProfile(join(userData, 'quorvanel.db'));
  const identity = accountId && { accountId, authority: getProfileAuthority() };
  if (identity) localProfile.authorizeProfile(identity, { allowAuthorityBackfill: false });
  db.exec(sql);
  service.close();
}

test.each<{ start: string; prepare: () => unknown; state: ProfileBootstrapState }>([
  { start: 'with a session', prepare: () => {}, state: { status: 'active', storageKind: 'account' } },
  {
    start: 'with the old database of another account',
    prepare: () => writeLegacyDatabase(ben.id),
    state: { status: 'active', storageKind: 'account' },
  },
  {
    start: 'while the cloud rejects the session',
    prepare: () => cloud.once('GET /v1/auth/me', fail(401, 'AUTH_INVALID')),
    state: { status: 'refresh-required' },
  },
  {
    start: 'while the cloud returns an error',
    prepare: () => cloud.once('GET /v1/auth/me', fail(500, 'INTERNAL_ERROR')),
    state: { status: 'verification-unavailable' },
  },
  {
    start: 'with a damaged database',
    prepare: () => writeAccountDatabase('damaged'),
    state: { status: 'profile-damaged' },
  },
  {
    start: 'with an old database of no account',
    prepare: () => writeLegacyDatabase(null),
    state: { status: 'legacy-profile-recovery' },
  },
  {
    start: 'with the old database of the account',
    prepare: () => writeLegacyDatabase(anna.id),
    state: { status: 'active', storageKind: 'legacy' },
  },
  {
    start: 'with an old database from a newer version',
    prepare: () => writeLegacyDatabase(anna.id, "INSERT INTO schema_migrations VALUES (999, 'x', '')"),
    state: { status: 'profile-too-new' },
  },
  {
    start: 'with an old database of another schema',
    prepare: () => writeLegacyDatabase(anna.id, 'DROP TABLE discovered_models; CREATE TABLE discovered_models (a)'),
    state: { status: 'legacy-profile-unreadable' },
  },
])('a start $start results in $state.status, and changes files only if it is active', async ({ prepare, state }) => {
  prepare();
  const databases = () =>
    [join(userData, 'quorvanel.db'), join(profileFolder, 'quorvanel.db')]
      .filter((path) => existsSync(path))
      .map((path) => readFileSync(path));
  const before = databases();
  const { call } = await startSignedIn();
  expect(await call(BOOTSTRAP_STATE)).toEqual(success(state));
  if (state.status !== 'active') expect(databases()).toEqual(before);
});

test('no database is created without a verified session', async () => {
  const signedOut = startTestHost(userData);
  expect(await signedOut.call(BOOTSTRAP_STATE)).toEqual(success({ status: 'signed-out' }));

  const { call } = await startSignedIn();
  await call('auth-storage:set', SESSION_KEY, forgedSession(ben.id));
  expect(await call(BOOTSTRAP_STATE)).toEqual(success({ status: 'refresh-required' }));

  const locked = { ...reversingEncryption, isAvailable: false };
  expect(await startTestHost(userData, locked).call(BOOTSTRAP_STATE)).toEqual(
    success({ status: 'secure-storage-unavailable' }),
  );
  const decrypt = () => {
    throw new Error('the keyring was reset');
  };
  expect(await startTestHost(userData, { ...reversingEncryption, decrypt }).call(BOOTSTRAP_STATE)).toEqual(
    success({ status: 'session-invalid' }),
  );
  expect(existsSync(join(userData, 'profiles'))).toBe(false);
});

test('the keyring is needed only for a stored session, whose readers share one request', async () => {
  const encryption = { ...reversingEncryption, isAvailable: false };
  let unlock = () => {};
  const load = vi.fn(async () => {
    await new Promise<void>((resolve) => (unlock = resolve));
    encryption.isAvailable = true;
  });
  const signedOut = startTestHost(userData, { ...encryption, load });
  expect(await signedOut.call(BOOTSTRAP_STATE)).toEqual(success({ status: 'signed-out' }));
  expect(await signedOut.call('auth-storage:get', SESSION_KEY)).toEqual({ success: true, value: null });
  expect(load).not.toHaveBeenCalled();

  await startSignedIn();
  const { call } = startTestHost(userData, Object.assign(encryption, { load }));
  const answers = Promise.all([call('auth-storage:get', SESSION_KEY), call(BOOTSTRAP_STATE)]);
  await vi.waitFor(() => expect(load).toHaveBeenCalled());
  unlock();
  expect(await answers).toEqual([
    { success: true, value: anna.session },
    success({ status: 'active', storageKind: 'account' }),
  ]);
  expect(load).toHaveBeenCalledOnce();
});

test.each([
  {
    end: 'renews it',
    act: ['auth-storage:set', () => anna.session],
    state: { status: 'active', storageKind: 'account' },
  },
  { end: 'removes it', act: ['auth-storage:remove'], state: { status: 'signed-out' } },
  { end: 'never responds', act: null, state: { status: 'refresh-required' } },
] as const)('a start with an expired session waits for the page, which $end', async ({ act, state }) => {
  const { call } = await startSignedIn({ session: forgedSession(anna.id, 1) });
  const answer = call(BOOTSTRAP_STATE);
  // The first call of the page's session client.
  await call('auth-storage:remove', `${SESSION_KEY}-code-verifier`);
  if (act) await call(act[0], SESSION_KEY, act[1]?.());
  else vi.spyOn(performance, 'now').mockReturnValue(Number.POSITIVE_INFINITY);
  expect(await answer).toEqual(success(state));
});

type Host = Awaited<ReturnType<typeof startAuthorized>>;

test.each<{ attempt: string; act: (host: Host) => unknown; error: string }>([
  {
    attempt: 'a popup reads',
    act: ({ callFrom }) => callFrom('quick-ask', LIST),
    error: 'Local profile IPC is available only to the main window',
  },
  {
    attempt: 'a frame inside the page reads',
    act: ({ callFrom }) => callFrom('subFrame', LIST),
    error: 'Supabase auth storage is available only to the main window',
  },
  {
    attempt: 'the page reads after a reload',
    act({ mainLease, call }) {
      mainLease.revoke();
      return call(LIST);
    },
    error: NOT_AUTHORIZED,
  },
  {
    attempt: 'the page reads after another account has signed in',
    async act({ call }) {
      await call('auth-storage:set', SESSION_KEY, ben.session);
      return call(LIST);
    },
    error: NOT_AUTHORIZED,
  },
  {
    attempt: 'another account requests the open profile',
    async act({ call }) {
      await call('auth-storage:set', SESSION_KEY, ben.session);
      return call(AUTHORIZE, ben.id);
    },
    error: NO_SESSION,
  },
  {
    attempt: 'the stored token is not signed',
    async act({ call }) {
      await call('auth-storage:set', SESSION_KEY, forgedSession(anna.id));
      return call(AUTHORIZE, anna.id);
    },
    error: NO_SESSION,
  },
  {
    attempt: 'the page reads after its session was removed',
    async act({ call }) {
      await call('auth-storage:remove', SESSION_KEY);
      return call(LIST);
    },
    error: NOT_AUTHORIZED,
  },
  {
    attempt: 'the cloud confirms the account only after a sign-out',
    async act({ call }) {
      const request = call(AUTHORIZE, anna.id);
      await call('auth-storage:clear');
      return request;
    },
    error: NOT_CURRENT,
  },
  {
    attempt: 'the state of the profile arrives after a reload',
    act({ mainLease, call }) {
      const request = call(BOOTSTRAP_STATE);
      mainLease.revoke();
      return request;
    },
    error: NOT_CURRENT,
  },
  {
    attempt: 'a signed-out page reports its profile as ready',
    async act({ call }) {
      await call('auth-storage:clear');
      return call('desktop-profile:acknowledge-ready');
    },
    error: 'The Desktop profile is not ready',
  },
  {
    attempt: 'the page claims an old database that does not exist',
    act: ({ call }) => call('db:local-profile:claim-legacy', 'manual-unverified'),
    error: 'No legacy local profile is awaiting recovery',
  },
  {
    attempt: 'the page sends an unknown confirmation',
    act: ({ call }) => call('db:local-profile:claim-legacy', 'yes'),
    error: 'Invalid legacy profile confirmation',
  },
  {
    attempt: 'the page requests a relaunch for an unknown reason',
    act: ({ call }) => call(RELAUNCH, {}),
    error: 'Invalid Desktop relaunch request',
  },
])('a call fails when $attempt', async ({ act, error }) => {
  expect(await act(await startAuthorized())).toEqual({ success: false, error });
});

test('the data stays on the disk after a sign-out, but only for the same account', async () => {
  const { call } = await startAuthorized();
  await call('db:conversations:create', { id: 'c', title: 'Plans' });
  await call('auth-storage:clear');
  expect(await call(BOOTSTRAP_STATE)).toEqual(success({ status: 'signed-out' }));

  const forBen = await startSignedIn(ben);
  expect(await forBen.call(BOOTSTRAP_STATE)).toMatchObject({ data: { status: 'active' } });
  expect(await forBen.call(AUTHORIZE, ben.id)).toEqual(success(true));
  expect(await forBen.call(LIST)).toEqual(success([]));
  expect(await (await startAuthorized()).call(LIST)).toMatchObject({ data: [{ title: 'Plans' }] });
});

test.each([
  { decision: 'claims the old database', act: ['db:local-profile:claim-legacy', 'manual-unverified'], kind: 'legacy' },
  { decision: 'starts with a new one', act: ['desktop-profile:provision-current'], kind: 'account' },
] as const)('a user who $decision gets it after the relaunch', async ({ act: [channel, ...args], kind }) => {
  writeLegacyDatabase(null);
  const { call } = await startSignedIn();
  await call(BOOTSTRAP_STATE);
  expect(await call('db:local-profile:inspect-legacy-claim')).toMatchObject({ data: { status: 'unverified' } });
  // A database with data must not be treated as an empty one.
  expect(await call('db:local-profile:claim-legacy', 'pristine-profile')).toEqual(success(false));

  expect(await call(channel, ...args)).toEqual(success(true));
  expect(await call(BOOTSTRAP_STATE)).toEqual(success({ status: 'refresh-required' }));
  const restarted = startTestHost(userData);
  expect(await restarted.call(BOOTSTRAP_STATE)).toEqual(success({ status: 'active', storageKind: kind }));
  expect(await restarted.call(AUTHORIZE, anna.id)).toEqual(success(true));
  expect(await restarted.call('db:pinned-models:list')).toEqual(success(kind === 'legacy' ? ['m'] : []));
});

test('only a damaged database is set aside, and a new one replaces it', async () => {
  const SET_ASIDE = 'desktop-profile:set-aside-damaged';
  writeAccountDatabase('damaged');
  const damaged = await startSignedIn();
  await damaged.call(BOOTSTRAP_STATE);
  expect(await damaged.call(SET_ASIDE)).toEqual(success(true));
  const { call } = await startAuthorized();
  expect(await call(LIST)).toEqual(success([]));
  expect(await call(SET_ASIDE)).toMatchObject({ success: false, error: 'No damaged local profile was found' });
  const kept = readdirSync(profileFolder).filter((file) => /^quorvanel\.db\.damaged-\d+$/.test(file));
  expect(kept.map((file) => readFileSync(join(profileFolder, file), 'utf8'))).toEqual(['damaged']);
});

test('a damaged page of the database is detected when it is read, and only its rows are lost', async () => {
  const { call } = await startAuthorized();
  const ids = Array.from({ length: 100 }, (_, n) => `c${n}`);
  for (const id of ids) await call('db:conversations:create', { id, system_prompt: id.padEnd(3_000, '.') });
  await call('db:messages:create', { id: 'm', conversation_id: 'c0', role: 'user', content: 'Bread and salt' });
  await call('db:sync-log:append', { table_name: 'chat.messages', row_id: 'm', operation: 'INSERT' });
  await call('db:settings:set-many', { draft: 'Dear', cloudSyncVersion: 5, cloudBackfillDone: true });
  await call('auth-storage:clear');
  damagePageWith('c50'.padEnd(3_000, '.'));

  const damaged = await startAuthorized();
  expect(await damaged.call(LIST)).toMatchObject({ success: false, errorCode: 'profile-damaged' });
  expect(await damaged.call('desktop-profile:set-aside-damaged')).toEqual(success(true));
  const mended = await startAuthorized();
  const { data } = (await mended.call(LIST)) as { data: { id: string }[] };
  expect(ids.filter((id) => !data.some((row) => row.id === id))).toEqual(['c50']);
  expect(await mended.call('db:messages:search', { query: 'salt' })).toMatchObject({ data: [{ id: 'm' }] });
  expect(await mended.call('db:sync-log:unsynced', 10)).toMatchObject({ data: [{ row_id: 'm' }] });
  // The new file has to load the cloud's history again, but nothing has to be uploaded again.
  expect(await mended.call('db:settings:get-all')).toEqual(success({ draft: 'Dear', cloudBackfillDone: true }));
});

test('if a damaged page has hidden unsent changes, everything is uploaded again', async () => {
  const { call } = await startAuthorized();
  const payload = 'unsent'.padEnd(3_000, '.');
  await call('db:sync-log:append', { table_name: 'chat.messages', row_id: 'm', operation: 'INSERT', payload });
  await call('db:settings:set', { key: 'cloudBackfillDone', value: true });
  await call('auth-storage:clear');
  damagePageWith(payload);

  const damaged = await startAuthorized();
  expect(await damaged.call('db:sync-log:unsynced', 10)).toMatchObject({ errorCode: 'profile-damaged' });
  expect(await damaged.call('desktop-profile:set-aside-damaged')).toEqual(success(true));
  expect(await (await startAuthorized()).call('db:settings:get-all')).toEqual(success({}));
});

test.each([
  ['the name of a column', 'role TEXT', 'sole TEXT'],
  ['the name of a table', 'CREATE TABLE messages', 'CREATE TABLE lessages'],
  ['the definition of a table', 'role TEXT NOT', 'role TEXT N)T'],
  ['the definition of the search index', 'tokenize = ', 'tokenise = '],
  ['a table that is checked at the start', 'capabilities_json TEXT', 'capabilities_jsgn TEXT'],
])('a profile in which %s is damaged can be set aside, and keeps its chats', async (_, name, damagedName) => {
  const { call } = await startAuthorized();
  await call('db:messages:create', { id: 'm', conversation_id: 'c', role: 'user', content: 'Bread' });
  await call('auth-storage:clear');
  const file = join(profileFolder, 'quorvanel.db');
  // Deleted definitions may still be in the file, too.
  writeFileSync(file, readFileSync(file, 'latin1').replaceAll(name, damagedName), 'latin1');

  const damaged = await startSignedIn();
  expect(await damaged.call(BOOTSTRAP_STATE)).toMatchObject({ data: { status: 'profile-damaged' } });
  expect(await damaged.call('desktop-profile:set-aside-damaged')).toEqual(success(true));
  const mended = await startAuthorized();
  expect(await mended.call('db:messages:list', 'c')).toMatchObject({ data: [{ role: 'user', content: 'Bread' }] });
});

test('a profile whose owner is on a damaged page can be set aside, and keeps its chats', async () => {
  const { call } = await startAuthorized();
  await call('db:conversations:create', { id: 'c', title: 'Plans' });
  await call('auth-storage:clear');
  damagePageWith('cloudBoundAccountId');

  const damaged = await startSignedIn();
  expect(await damaged.call(BOOTSTRAP_STATE)).toMatchObject({ data: { status: 'active' } });
  expect(await damaged.call(AUTHORIZE, anna.id)).toMatchObject({ success: false, errorCode: 'profile-damaged' });
  expect(await damaged.call('desktop-profile:set-aside-damaged')).toEqual(success(true));
  expect(await (await startAuthorized()).call(LIST)).toMatchObject({ data: [{ title: 'Plans' }] });
});

test('the app relaunches automatically only once for an account, until its profile has opened', async () => {
  vi.stubEnv('QUORVANEL_MANAGED_RELAUNCH', '1');
  const automatic = { reason: 'auth-transition' };
  const first = await startSignedIn();
  await first.call(BOOTSTRAP_STATE);
  expect(await first.call(RELAUNCH, automatic)).toEqual(success(true));
  expect(await first.call(RELAUNCH)).toEqual(success(true));
  await vi.waitFor(() => expect(first.exit).toHaveBeenCalled());
  expect(first.exit.mock.calls).toEqual([[75]]);

  const second = startTestHost(userData);
  expect(await second.call(RELAUNCH, { reason: 'profile-bootstrap' })).toEqual(success(false));
  expect(await second.call('desktop-profile:acknowledge-ready')).toEqual(success(true));
  vi.stubEnv('QUORVANEL_MANAGED_RELAUNCH', undefined);
  expect(await second.call(RELAUNCH, automatic)).toEqual(success(true));
  await vi.waitFor(() => expect(second.exit).toHaveBeenCalledWith(0));
  expect(second.relaunchOnExit).toHaveBeenCalledOnce();
});
