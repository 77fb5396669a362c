/*
 * Offers the choices that fit an old local profile: claim it, try again, create a separate profile
 * or sign out. The inspection result goes through `describeLegacyClaim`, which decides the texts
 * and the choices, and the functions here carry them out. A claim or a new profile that succeeds
 * ends in `onRestart`; one that fails closes its dialog and shows the problem in the notice. While
 * one action runs, the buttons for the others are disabled.
 */
import { useState } from 'react';
import { useUserStore } from '../../foundation/account/userStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import { dbService } from '../../persistence/dbService';
import { BootNotice } from './BootNotice';
import { describeLegacyClaim } from './describeLegacyClaim';
import { SignOutButton } from './SignOutButton';
import { useLegacyInspection } from './useLegacyInspection';

interface LegacyClaimScreenProps {
  isUnreadable: boolean;
  /**
   * The argument is the log text for a relaunch that fails. A plain retry of the start passes
   * none.
   */
  onRestart(failureLog?: string): void;
}

/** Lets the user decide what happens to the local profile of an older release. Until then it stays unchanged. */
export function LegacyClaimScreen({ isUnreadable, onRestart }: LegacyClaimScreenProps) {
  const { t } = useLocale();
  const isSignedIn = useUserStore((state) => state.isAuthenticated);
  const email = useUserStore((state) => state.currentUser?.email);
  // Asks for an inspection only if the user is signed in and the profile can be read. For an
  // unreadable profile, the flag passed to `describeLegacyClaim` below tells it so.
  const { inspection, inspectAgain } = useLegacyInspection(isSignedIn && !isUnreadable);
  const { title, body, claim, retry, canProvision } = describeLegacyClaim(isUnreadable, inspection);

  // One value for both dialogs, so they can't be open at the same time.
  const [openDialog, setOpenDialog] = useState<'review' | 'new-profile' | null>(null);
  // One value for all three actions, so any of them disables every button. It also selects the
  // progress label of the button that was pressed.
  const [running, setRunning] = useState<'claim' | 'provision' | 'sign-out' | null>(null);
  // Outlives the action, so that the notice can say what went wrong. The next claim or new profile
  // clears it.
  const [failed, setFailed] = useState<'claim' | 'provision' | null>(null);
  const closeDialog = () => setOpenDialog(null);

  async function claimLegacyProfileAndRelaunch() {
    // The buttons that lead here are drawn only when there is a claim, so this mainly narrows the
    // type for the call below.
    if (!claim) return;
    setRunning('claim');
    setFailed(null);
    // A rejection and an answer of false both count as a failed claim, but only the rejection is
    // logged.
    const isClaimed = await dbService.localProfile.claimLegacyProfile(claim.confirmation).catch((error: unknown) => {
      console.error('[desktop] Legacy profile claim failed:', error);
      return false;
    });
    setRunning(null);
    if (isClaimed) return onRestart('[desktop] Relaunch after legacy recovery failed:');
    setFailed('claim');
    closeDialog();
    // The old result may no longer hold after a failed claim, so the choices are worked out
    // afresh. If the profile now turns out to be bound to another account, for example, the button
    // to claim it disappears.
    inspectAgain();
  }

  async function provisionSeparateProfile() {
    setRunning('provision');
    setFailed(null);
    const isCreated = await dbService.localProfile.provisionForCurrentAccount().catch((error: unknown) => {
      console.error('[desktop] Isolated profile provisioning failed:', error);
      return false;
    });
    setRunning(null);
    if (isCreated) return onRestart('[desktop] Relaunch after profile provisioning failed:');
    // Unlike a failed claim, this doesn't inspect the profile again, so the same choices stay on
    // offer next to the error.
    setFailed('provision');
    closeDialog();
  }

  // With `||`, an empty email gets the general text too, not only a missing one.
  const account = email || t('desktop.legacy_claim.current_account');
  const isBusy = running !== null;
  // A claim with a warning only opens the dialog, and the claim runs once that is confirmed; a
  // claim without one runs at the first click. Each dialog also checks that its choice is still on
  // offer, so a new inspection result that withdraws the choice closes it.
  return (
    <BootNotice
      role="status"
      title={t(title)}
      body={t(body)}
      problem={
        (failed === 'claim' && t('desktop.legacy_claim.claim_failed')) ||
        (failed === 'provision' && t('desktop.legacy_claim.new_profile_failed'))
      }
    >
      {claim?.warning && (
        <Button variant="primary" disabled={isBusy} onClick={() => setOpenDialog('review')}>
          {t('desktop.legacy_claim.review')}
        </Button>
      )}
      {claim && !claim.warning && (
        <Button variant="primary" disabled={isBusy} onClick={claimLegacyProfileAndRelaunch}>
          {t(running === 'claim' ? 'desktop.legacy_claim.claiming' : 'desktop.legacy_claim.use_profile')}
        </Button>
      )}
      {retry === 'inspection' && (
        <Button variant="primary" disabled={isBusy} onClick={inspectAgain}>
          {t('desktop.legacy_claim.retry_verification')}
        </Button>
      )}
      {retry === 'startup' && (
        <Button variant="primary" disabled={isBusy} onClick={() => onRestart()}>
          {t('desktop.legacy_claim.retry_startup')}
        </Button>
      )}
      {canProvision && (
        <Button disabled={isBusy} onClick={() => setOpenDialog('new-profile')}>
          {t('desktop.legacy_claim.create_new_profile')}
        </Button>
      )}
      <SignOutButton
        disabled={isBusy}
        onSigningOutChange={(isSigningOut) => setRunning(isSigningOut ? 'sign-out' : null)}
      />

      <ConfirmDialog
        isOpen={openDialog === 'review' && claim?.warning !== undefined}
        title={t('desktop.legacy_claim.confirm_title')}
        message={t(
          claim?.warning === 'authority'
            ? 'desktop.legacy_claim.authority_confirm_body'
            : 'desktop.legacy_claim.confirm_body',
          { account },
        )}
        confirmLabel={t(running === 'claim' ? 'desktop.legacy_claim.claiming' : 'desktop.legacy_claim.confirm')}
        cancelLabel={t('desktop.legacy_claim.cancel')}
        busy={running === 'claim'}
        onConfirm={claimLegacyProfileAndRelaunch}
        onCancel={closeDialog}
      />
      <ConfirmDialog
        isOpen={openDialog === 'new-profile' && canProvision === true}
        title={t('desktop.legacy_claim.new_profile_title')}
        message={t('desktop.legacy_claim.new_profile_body')}
        confirmLabel={t(
          running === 'provision'
            ? 'desktop.legacy_claim.creating_new_profile'
            : 'desktop.legacy_claim.confirm_new_profile',
        )}
        cancelLabel={t('desktop.legacy_claim.cancel')}
        busy={running === 'provision'}
        onConfirm={provisionSeparateProfile}
        onCancel={closeDialog}
      />
    </BootNotice>
  );
}
