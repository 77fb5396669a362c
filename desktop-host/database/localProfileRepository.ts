/*
 * Decides whether a profile file belongs to an account, and records the answer in app_settings.
 * The usual way is authorizeProfile, which accepts a matching binding and binds an empty file, but
 * refuses a file with data and no owner. For such a file inspectLegacyClaim finds out how well it
 * fits the identity, and claimLegacyProfile binds it once the matching confirmation is given. Both
 * methods that write do their check and their write in one transaction, so nothing can change in
 * between.
 */
import type { Database } from 'better-sqlite3';
import type { LegacyClaimAssessment, LegacyClaimConfirmation } from '../../common/bridge/bridgeTypes';
import { ACCOUNT_ID_KEY, AUTHORITY_KEY, readProfileBinding } from './profileBinding';
import { getTableColumns, hasTable } from './schemaInspection';

/** The verified account of the current session. */
export interface ProfileIdentity {
  /**
   * Must contain more than spaces, like the authority, or the identity is refused.
   */
  accountId: string;
  /**
   * Tells apart equal account ids of different clouds. A full binding matches only if both values
   * do.
   */
  authority: string;
  /**
   * Serves only as evidence when comparing with the users in an old file. It is never stored as
   * part of the binding.
   */
  email?: string | null;
}

type BlockReason = Extract<LegacyClaimAssessment, { status: 'blocked' }>['reason'];

/**
 * Each status that allows a claim accepts exactly one confirmation, so a consent given for one
 * situation can't be used for another.
 */
const CONFIRMATION_OF = {
  verified: 'verified-identity',
  unverified: 'manual-unverified',
  'authority-unverified': 'authority-binding',
} as const;

export type LocalProfileRepository = ReturnType<typeof createLocalProfileRepository>;

/** Binds a profile file to one account. Also works on files of old releases without migrating them. */
export function createLocalProfileRepository(db: Database) {
  const selectTables = db.prepare<[], { name: string; sql: string }>(
    "SELECT name, sql FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'",
  );
  // Any key except these three counts as user data. The statement is prepared at once, so
  // app_settings must exist before the repository is created.
  const selectUserSetting = db.prepare(
    "SELECT 1 FROM app_settings WHERE key NOT IN ('device_id', 'device_name', 'device_created_at') LIMIT 1",
  );

  /** Returns whether the file contains anything that the user has created. */
  function hasUserData(): boolean {
    const tables = selectTables.all();
    // A full-text index keeps its content in further tables, which can have rows even while
    // nothing is indexed. For an index named notes, this skips notes_data, notes_config and so on.
    const shadowTables = new Set(
      tables
        .filter(({ sql }) => /^\s*CREATE\s+VIRTUAL\s+TABLE\b.*\bUSING\s+fts[345]\b/is.test(sql))
        .flatMap(({ name }) =>
          ['data', 'idx', 'content', 'docsize', 'config', 'segments', 'segdir', 'stat'].map(
            (suffix) => `${name}_${suffix}`,
          ),
        ),
    );
    // One row in any other table is enough. A migration that fills a new table with default rows
    // would therefore make each new profile look used, unless the table is excluded here.
    return tables.some(({ name }) => {
      if (name === 'schema_migrations' || shadowTables.has(name)) return false;
      if (name === 'app_settings') return selectUserSetting.get() !== undefined;
      // A table name can't be bound as a parameter, so it is quoted, with quotes inside it
      // doubled.
      return db.prepare(`SELECT 1 FROM "${name.replaceAll('"', '""')}" LIMIT 1`).get() !== undefined;
    });
  }

  // Stores the value as JSON, such as "home" with its quotes. The statement has no conflict
  // clause, so callers use it only for a key that isn't set yet.
  function bind(key: string, value: string): void {
    db.prepare(`
      INSERT INTO app_settings (key, value, updated_at) VALUES (?, ?, strftime('%Y-%m-%dT%H:%M:%fZ', 'now'))
    `).run(key, JSON.stringify(value));
  }

  function inspectLegacyClaim(identity: ProfileIdentity): LegacyClaimAssessment {
    const { accountId, authority, email } = normalizeIdentity(identity);
    if (!accountId || !authority) return blocked('identity-conflict');

    const binding = readProfileBinding(db);
    switch (binding.kind) {
      case 'invalid':
        return blocked('binding-invalid');
      case 'account-only':
        // The account is checked first. If it matches, the file still doesn't tell which cloud the
        // account belongs to, so the user has to confirm that.
        if (binding.accountId !== accountId) return blocked('bound-to-other-account');
        return {
          status: 'authority-unverified',
          evidence: 'legacy-account-binding',
          requiresSecondConfirmation: true,
        };
      case 'bound':
        if (binding.accountId !== accountId) return blocked('bound-to-other-account');
        return blocked(binding.authority === authority ? 'already-bound' : 'bound-to-other-authority');
      case 'missing':
        // An empty file needs no claim, because authorizeProfile binds it directly.
        return hasUserData() ? compareLegacyUsers(accountId, email) : blocked('profile-pristine');
      default:
        // Makes the compiler report a new kind of binding that has no case here.
        return binding satisfies never;
    }
  }

  /** Releases before accounts stored their users in a separate table. */
  function compareLegacyUsers(accountId: string, email: string): LegacyClaimAssessment {
    const unverified = { status: 'unverified', evidence: null, requiresSecondConfirmation: true } as const;
    const columns = getTableColumns(db, 'users');
    // Old files may lack either column, and naming a missing one would make the query fail.
    const known = ['id', 'email'].filter((column) => columns.has(column));
    if (!hasTable(db, 'users') || known.length === 0) return unverified;

    const users = db
      .prepare<[], { id?: unknown; email?: unknown }>(`SELECT ${known.join(', ')} FROM users`)
      .all()
      .map((user) => ({ id: normalizeText(user.id), email: normalizeText(user.email).toLowerCase() }))
      .filter((user) => user.email || (user.id && !user.id.startsWith('guest_')));
    if (users.length === 0) return unverified;

    const hasSameId = (user: { id: string }) => user.id === accountId;
    // Without the first condition, an identity without an address would match each user without
    // one.
    const hasSameEmail = (user: { email: string }) => email !== '' && user.email === email;
    // A single user who matches neither way blocks the claim, since the file may then hold the
    // data of someone else.
    if (!users.every((user) => hasSameId(user) || hasSameEmail(user))) return blocked('identity-conflict');
    return {
      status: 'verified',
      evidence: users.some(hasSameId) ? 'legacy-user-id' : 'legacy-user-email',
      requiresSecondConfirmation: false,
    };
  }

  return {
    hasUserData,
    inspectLegacyClaim,

    /** Returns whether the identity may use this file. Binds an empty file to it. */
    authorizeProfile: db.transaction(
      (identity: ProfileIdentity | null, { allowAuthorityBackfill }: { allowAuthorityBackfill: boolean }): boolean => {
        // Null means signed out, and stays null here.
        const expected = identity && normalizeIdentity(identity);
        if (expected && (!expected.accountId || !expected.authority)) return false;

        const binding = readProfileBinding(db);
        switch (binding.kind) {
          case 'invalid':
            return false;
          case 'bound':
            // While signed out the left side is undefined, so a bound file is refused.
            return expected?.accountId === binding.accountId && expected.authority === binding.authority;
          case 'account-only':
            if (expected?.accountId !== binding.accountId || !allowAuthorityBackfill) return false;
            bind(AUTHORITY_KEY, expected.authority);
            return true;
          case 'missing':
            // Data without an owner is not given to whoever signs in first. It has to be claimed.
            if (hasUserData()) return false;
            // While signed out, an empty file may be used but stays unbound, so an account can
            // still take it later.
            if (expected) {
              bind(ACCOUNT_ID_KEY, expected.accountId);
              bind(AUTHORITY_KEY, expected.authority);
            }
            return true;
          default:
            return binding satisfies never;
        }
      },
    ),

    /** Binds an old file to the identity if the user has confirmed exactly what the assessment requires. */
    claimLegacyProfile: db.transaction((identity: ProfileIdentity, confirmation: LegacyClaimConfirmation): boolean => {
      // Assessed again inside the transaction, because the file may have changed since the user
      // saw the question.
      const { status } = inspectLegacyClaim(identity);
      if (status === 'blocked' || CONFIRMATION_OF[status] !== confirmation) return false;
      const { accountId, authority } = normalizeIdentity(identity);
      // A file with the status authority-unverified already stores its account, and only lacks the
      // authority.
      if (status !== 'authority-unverified') bind(ACCOUNT_ID_KEY, accountId);
      bind(AUTHORITY_KEY, authority);
      return true;
    }),
  };
}

function blocked(reason: BlockReason): LegacyClaimAssessment {
  return { status: 'blocked', reason, requiresSecondConfirmation: false };
}

function normalizeIdentity(identity: ProfileIdentity) {
  return {
    accountId: normalizeText(identity.accountId),
    authority: normalizeText(identity.authority),
    email: normalizeText(identity.email).toLowerCase(),
  };
}

/**
 * Values from an old file can have any type. Null or a number becomes an empty text, which counts
 * as missing.
 */
function normalizeText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
