/*
 * Checks which database file an account is given, against a real file system and real databases in
 * fresh folders. The table sets up an old shared database with different bindings, resolves the
 * location, then provisions the account and resolves again. The other tests pin down the folder's
 * name, contents and mode, the answer when the folder can't be examined, and the owners that are
 * rejected.
 */
import { mkdirSync, readdirSync, readFileSync, statSync, symlinkSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestFolder, openTestProfile } from '../database/openTestProfile.testing';
import { type ProfileOwner, provisionAccountProfile, resolveProfileLocation } from './profileLocation';

const HOME = { authority: 'home', accountId: 'anna' };
/**
 * The value is JSON text, so a string needs its own double quotes. The damaged case below stores a
 * bare `home`, which isn't valid JSON.
 */
const setting = (key: string, json: string) => `INSERT INTO app_settings VALUES ('${key}', '${json}', '');`;
const ANNA = setting('cloudBoundAccountId', '"anna"');
const AT_HOME = setting('cloudBoundAuthority', '"home"');

test.each([
  { legacy: 'bound to the account', sql: ANNA + AT_HOME, owner: HOME, kind: 'legacy' },
  { legacy: 'of another cloud', sql: ANNA + AT_HOME, owner: { ...HOME, authority: 'work' }, kind: 'account' },
  { legacy: 'bound to another account', sql: ANNA + AT_HOME, owner: { ...HOME, accountId: 'ben' }, kind: 'account' },
  { legacy: 'that stores only the account', sql: ANNA, owner: HOME, kind: 'legacy-recovery' },
  { legacy: 'that stores only another account', sql: ANNA, owner: { ...HOME, accountId: 'ben' }, kind: 'account' },
  { legacy: 'of no account', sql: '', owner: HOME, kind: 'legacy-recovery' },
  {
    legacy: 'with a damaged binding',
    sql: ANNA + setting('cloudBoundAuthority', 'home'),
    owner: HOME,
    kind: 'legacy-recovery',
  },
  { legacy: 'without settings', sql: 'DROP TABLE app_settings', owner: HOME, kind: 'legacy-recovery' },
])('beside an old database $legacy, $owner.accountId gets the kind $kind', ({ sql, owner, kind }) => {
  const userDataPath = createTestFolder();
  const { service, db } = openTestProfile(join(userDataPath, 'quorvanel.db'));
  db.exec(sql);
  service.close();
  const location = resolveProfileLocation({ ...owner, userDataPath });
  expect(location.kind).toBe(kind);
  // Both legacy kinds point to the shared file. They differ only in whether the user must first
  // decide whose it is.
  expect(location.databasePath === join(userDataPath, 'quorvanel.db')).toBe(kind !== 'account');

  // The marker that this writes is looked for before the old database, so even an account that was
  // bound to the old one now resolves to its own.
  provisionAccountProfile({ ...owner, userDataPath });
  expect(resolveProfileLocation({ ...owner, userDataPath }).kind).toBe('account');
});

test('an account has one private folder, even if it is provisioned again', () => {
  const owner = { ...HOME, userDataPath: createTestFolder() };
  provisionAccountProfile(owner);
  // Both ids are trimmed before hashing, so ' anna ' leads to the same folder, where the existing
  // marker is kept.
  provisionAccountProfile({ ...owner, accountId: ' anna ' });
  const folder = dirname(resolveProfileLocation(owner).databasePath);
  // Existing profiles are stored under this name, so it must not change.
  expect(folder).toBe(
    join(owner.userDataPath, 'profiles/v1/31e9e22a1e5ae65a7d9a55a3abb4e95ddeabdb7447c3f8b6f28d681235a589e5'),
  );
  expect(readdirSync(dirname(folder))).toHaveLength(1);
  expect(readdirSync(folder)).toEqual(['.quorvanel-profile-v1']);
  expect(readFileSync(join(folder, '.quorvanel-profile-v1'), 'utf8')).toBe('{"version":1}\n');
  expect(statSync(folder).mode & 0o777).toBe(0o700);
});

test('an account whose folder cannot be checked never gets the shared database', () => {
  const userDataPath = createTestFolder();
  openTestProfile(join(userDataPath, 'quorvanel.db')).service.close();
  mkdirSync(join(userDataPath, 'profiles'));
  // The link points to itself, so `statSync` throws instead of reporting a missing entry. The
  // account then counts as having its own profile, although the shared database exists.
  symlinkSync('v1', join(userDataPath, 'profiles/v1'));
  expect(resolveProfileLocation({ ...HOME, userDataPath }).kind).toBe('account');
});

test.each<Partial<ProfileOwner>>([{ userDataPath: 'data' }, { authority: ' ' }, { accountId: ' ' }])(
  'there is no profile for %o',
  (fault) => {
    // The owner is validated before anything is written, so `/nowhere` is not created.
    expect(() => provisionAccountProfile({ ...HOME, userDataPath: '/nowhere', ...fault })).toThrow(TypeError);
  },
);
