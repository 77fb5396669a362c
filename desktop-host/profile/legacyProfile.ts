import type { Database } from 'better-sqlite3';
import type { LegacyClaimAssessment, LegacyClaimConfirmation } from '../../common/bridge/bridgeTypes';
import {
  createLocalProfileRepository,
  type LocalProfileRepository,
  type ProfileIdentity,
} from '../database/localProfileRepository';
import { withDatabase } from '../database/withDatabase';

const UNREADABLE: LegacyClaimAssessment = {
  status: 'blocked',
  reason: 'profile-unreadable',
  requiresSecondConfirmation: false,
};

/**
 * Returns whether the account may take over the shared database of an older version. Changes nothing and never throws.
 */
export function inspectLegacyProfileClaim(databasePath: string, identity: ProfileIdentity): LegacyClaimAssessment {
  try {
    return withLegacyProfile(databasePath, { readonly: true }, (it) => it.inspectLegacyClaim(identity)) ?? UNREADABLE;
  } catch {
    return UNREADABLE;
  }
}

/** Binds the database to the account if the user has confirmed exactly what the inspection requires. */
export function claimLegacyProfileDatabase(
  databasePath: string,
  identity: ProfileIdentity,
  confirmation: LegacyClaimConfirmation,
): boolean {
  const claim = (profile: LocalProfileRepository) =>
    confirmation === 'pristine-profile'
      ? profile.authorizeProfile(identity, { allowAuthorityBackfill: false })
      : profile.claimLegacyProfile(identity, confirmation);
  return withLegacyProfile(databasePath, { readonly: false }, claim) ?? false;
}

/** Returns undefined if the file isn't a profile. */
function withLegacyProfile<Result>(
  databasePath: string,
  options: { readonly: boolean },
  use: (profile: LocalProfileRepository) => Result,
): Result | undefined {
  return withDatabase(databasePath, options, (db) =>
    hasSettingsTable(db) ? use(createLocalProfileRepository(db)) : undefined,
  );
}

function hasSettingsTable(db: Database): boolean {
  const columns = db
    .prepare<[], { name: string; pk: number }>("SELECT name, pk FROM pragma_table_info('app_settings')")
    .all();
  const names = columns.map(({ name }) => name);
  return (
    columns.some(({ name, pk }) => name === 'key' && pk > 0) && names.includes('value') && names.includes('updated_at')
  );
}
