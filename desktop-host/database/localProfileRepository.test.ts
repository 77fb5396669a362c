/*
 * Checks who may open a profile file, and how a file from before the binding can be claimed. Each
 * case runs a piece of SQL on a new profile and then asks the repository about an identity. The
 * cases are followed by a second call, which shows whether the first one has really bound the file
 * or left it alone.
 */
import { expect, test } from 'vitest';
import type { LegacyClaimConfirmation } from '../../common/bridge/bridgeTypes';
import type { ProfileIdentity } from './localProfileRepository';
import { openTestProfile } from './openTestProfile.testing';

/**
 * The capitals in the address matter: the users in old files are compared without regard to case.
 */
const ANNA: ProfileIdentity = { accountId: 'anna', authority: 'home', email: 'Anna@Example.org' };
const BEN: ProfileIdentity = { accountId: 'ben', authority: 'home', email: 'ben@example.org' };

/**
 * Values are stored as JSON, so a text needs its own double quotes inside the SQL quotes.
 */
const setting = (key: string, json: string) => `INSERT INTO app_settings VALUES ('${key}', '${json}', '');`;
const HOME = setting('cloudBoundAuthority', '"home"');
/**
 * The spaces are deliberate: a stored account must still match once it is trimmed.
 */
const ACCOUNT_ONLY = setting('cloudBoundAccountId', '" anna "');
const BOUND = ACCOUNT_ONLY + HOME;
/**
 * One row in a table other than the settings is enough to count as user data.
 */
const DATA = "INSERT INTO pinned_models VALUES ('m', 0, '');";
const USERS = 'CREATE TABLE users (id TEXT, email TEXT);';

test.each([
  { file: 'empty', sql: '', identity: ANNA, answer: true },
  {
    file: 'with device settings only',
    sql: "INSERT INTO app_settings VALUES ('device_id', '1', '')",
    identity: ANNA,
    answer: true,
  },
  { file: 'with data but no account', sql: DATA, identity: ANNA, answer: false },
  { file: 'of the account', sql: BOUND, identity: ANNA, answer: true },
  { file: 'of another account', sql: BOUND, identity: BEN, answer: false },
  { file: 'of the account in another cloud', sql: BOUND, identity: { ...ANNA, authority: 'work' }, answer: false },
  { file: 'of the account, endpoints unknown', sql: ACCOUNT_ONLY, identity: ANNA, answer: true },
  { file: 'of another account, endpoints unknown', sql: ACCOUNT_ONLY, identity: BEN, answer: false },
  { file: 'with a damaged binding', sql: setting('cloudBoundAccountId', 'anna') + HOME, identity: ANNA, answer: false },
  { file: 'empty', sql: '', identity: { ...ANNA, accountId: ' ' }, answer: false },
  { file: 'empty, while signed out', sql: '', identity: null, answer: true },
  { file: 'of an account, while signed out', sql: BOUND, identity: null, answer: false },
])('a file $file is opened to $identity.accountId: $answer', ({ sql, identity, answer }) => {
  const { db, localProfile } = openTestProfile();
  db.exec(sql);
  expect(localProfile.authorizeProfile(identity, { allowAuthorityBackfill: true })).toBe(answer);
  // An account that got access now owns the file.
  const isBound = answer && identity !== null;
  // Ben gets in only if the file is still empty and unbound, as after a refused identity or a
  // start while signed out.
  expect(localProfile.authorizeProfile(BEN, { allowAuthorityBackfill: true })).toBe(!isBound && sql === '');
});

// The account matches here, so the missing permission alone decides.
test('a legacy file that stores only its account is not bound to a cloud without permission', () => {
  const { db, localProfile } = openTestProfile();
  db.exec(ACCOUNT_ONLY);
  expect(localProfile.authorizeProfile(ANNA, { allowAuthorityBackfill: false })).toBe(false);
});

/**
 * The guest without an address is ignored. The other user has a different id, but matches Anna by
 * address after trimming and lowercasing.
 */
const ANNA_AND_GUEST = `${USERS} INSERT INTO users VALUES ('guest_1', ''), ('old-id', 'ANNA@example.org ');`;

// The result is the reason if the claim is blocked, otherwise the evidence, which is null if there
// is nothing to compare. The claim is the one confirmation that must work, or null if none may.
test.each<{ sql: string; identity?: ProfileIdentity; result: string | null; claim: LegacyClaimConfirmation | null }>([
  { sql: '', result: 'profile-pristine', claim: null },
  { sql: DATA, identity: { ...ANNA, accountId: '' }, result: 'identity-conflict', claim: null },
  { sql: BOUND, result: 'already-bound', claim: null },
  { sql: BOUND, identity: BEN, result: 'bound-to-other-account', claim: null },
  { sql: HOME, result: 'binding-invalid', claim: null },
  { sql: ACCOUNT_ONLY, result: 'legacy-account-binding', claim: 'authority-binding' },
  { sql: DATA, result: null, claim: 'manual-unverified' },
  { sql: ANNA_AND_GUEST, result: 'legacy-user-email', claim: 'verified-identity' },
  { sql: `${USERS} INSERT INTO users VALUES ('anna', NULL)`, result: 'legacy-user-id', claim: 'verified-identity' },
  { sql: `${ANNA_AND_GUEST} INSERT INTO users VALUES ('x', 'x@x')`, result: 'identity-conflict', claim: null },
  { sql: ANNA_AND_GUEST, identity: BEN, result: 'identity-conflict', claim: null },
])(
  'an old file with «$sql» is assessed as $result and claimed only by $claim',
  ({ sql, identity = ANNA, result, claim }) => {
    const { db, localProfile } = openTestProfile();
    db.exec(sql);
    const assessment = localProfile.inspectLegacyClaim(identity);
    expect(assessment.status === 'blocked' ? assessment.reason : assessment.evidence).toBe(result);

    const others = (['verified-identity', 'manual-unverified', 'authority-binding'] as const).filter(
      (it) => it !== claim,
    );
    // The wrong confirmations come first, since a successful claim binds the file and would make
    // any later one fail.
    for (const confirmation of others) expect(localProfile.claimLegacyProfile(identity, confirmation)).toBe(false);
    if (!claim) return;
    expect(localProfile.claimLegacyProfile(identity, claim)).toBe(true);
    // Also holds for a file that had only its account: the claim has added the missing authority.
    expect(localProfile.inspectLegacyClaim(identity)).toMatchObject({ reason: 'already-bound' });
  },
);
