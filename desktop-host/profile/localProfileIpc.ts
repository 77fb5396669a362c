import type { LegacyClaimConfirmation } from '../../common/bridge/bridgeTypes';
import { isJsonObject } from '../../common/jsonObject';
import { wrapDbResult } from '../database/databaseIpc';
import type { ProfileIdentity } from '../database/localProfileRepository';
import type { AnswerMainWindow } from '../hostChannels';
import type { MainWindowLease, MainWindowLeaseGuard } from '../mainWindowLease';
import { explainOpenFailure } from './explainOpenFailure';
import { claimLegacyProfileDatabase, inspectLegacyProfileClaim } from './legacyProfile';
import type { LegacyRecoveryContext, LocalProfile } from './localProfile';
import { provisionAccountProfile } from './profileLocation';

const CONFIRMATIONS: readonly unknown[] = [
  'verified-identity',
  'manual-unverified',
  'authority-binding',
  'pristine-profile',
] satisfies LegacyClaimConfirmation[];

const succeed = <Data>(data: Data) => ({ success: true, data });

/**
 * Registers the channels through which the main window reads the state of its profile, decides about an old or damaged
 * database, and relaunches the app.
 */
export function registerLocalProfileIpc(host: {
  answerMainWindow: AnswerMainWindow;
  mainLease: MainWindowLeaseGuard;
  localProfile: LocalProfile;
}): void {
  const { answerMainWindow, mainLease, localProfile } = host;

  /** Returns the old database that the user has to decide about. Throws if another account is signed in now. */
  async function requireLegacyRecovery(
    lease: MainWindowLease,
  ): Promise<LegacyRecoveryContext & { identity: ProfileIdentity }> {
    const recovery = localProfile.getPendingLegacyRecovery();
    if (!recovery) throw new Error('No legacy local profile is awaiting recovery');
    const identity = await localProfile.getCurrentDesktopIdentity();
    mainLease.assertLease(lease);
    if (
      identity?.accountId !== recovery.owner.accountId ||
      identity.authority !== recovery.owner.authority ||
      localProfile.getPendingLegacyRecovery() !== recovery
    ) {
      throw new Error('The authenticated Desktop profile changed during recovery');
    }
    return { ...recovery, identity };
  }

  answerMainWindow('desktop-profile:get-bootstrap-state', async (lease) => {
    const state = await localProfile.getBootstrapState();
    mainLease.assertLease(lease);
    return succeed(state);
  });

  answerMainWindow('desktop-profile:acknowledge-ready', async (lease) => {
    const { status } = await localProfile.getBootstrapState();
    mainLease.assertLease(lease);
    if (status !== 'active') throw new Error('The Desktop profile is not ready');
    localProfile.clearRelaunchGuard();
    return succeed(true);
  });

  answerMainWindow('desktop-profile:provision-current', async (lease) => {
    const { owner } = await requireLegacyRecovery(lease);
    provisionAccountProfile(owner);
    localProfile.revokeActiveProfile({ status: 'refresh-required' });
    return succeed(true);
  });

  answerMainWindow('desktop-profile:set-aside-damaged', () =>
    wrapDbResult(() => {
      localProfile.setAsideDamagedProfile();
      return true;
    }, explainOpenFailure),
  );

  answerMainWindow('db:local-profile:inspect-legacy-claim', async (lease) => {
    const { databasePath, identity } = await requireLegacyRecovery(lease);
    return succeed(inspectLegacyProfileClaim(databasePath, identity));
  });

  answerMainWindow('db:local-profile:claim-legacy', async (lease, confirmation) => {
    if (!CONFIRMATIONS.includes(confirmation)) throw new Error('Invalid legacy profile confirmation');
    const { databasePath, identity } = await requireLegacyRecovery(lease);
    const isClaimed = claimLegacyProfileDatabase(databasePath, identity, confirmation as LegacyClaimConfirmation);
    if (isClaimed) localProfile.revokeActiveProfile({ status: 'refresh-required' });
    return succeed(isClaimed);
  });

  answerMainWindow('desktop-profile:relaunch', (_lease, request) => {
    const isAutomatic = request !== undefined;
    if (isAutomatic && !isAutomaticRelaunchRequest(request)) throw new Error('Invalid Desktop relaunch request');
    if (isAutomatic && !localProfile.tryRecordAutomaticRelaunch()) {
      console.warn('[profile-bootstrap] Stopped a repeated automatic profile relaunch.');
      return succeed(false);
    }
    localProfile.relaunchForProfile();
    return succeed(true);
  });
}

function isAutomaticRelaunchRequest(request: unknown): boolean {
  return isJsonObject(request) && (request.reason === 'profile-bootstrap' || request.reason === 'auth-transition');
}
