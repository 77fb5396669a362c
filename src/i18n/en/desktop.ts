/**
 * Texts for starting the desktop app, updating it, recovering from a failed start and claiming a
 * local profile from an older version. Placeholders in braces must keep their names in every
 * language; the percent sign is part of the text, so a `percent` of 42 reads 'Downloading… 42%'.
 * Many recovery and claim texts promise that nothing was changed, uploaded or deleted, so a caller
 * may show them only where that holds. `profile_damaged_body` makes no such promise, since it
 * offers to set the file aside. `current_account` starts in lower case because it is a phrase for
 * the middle of a sentence, as in the place of `{account}`.
 */
export const desktop = {
  'desktop.boot.loading': 'Loading Quorvanel…',
  'desktop.boot.keyring':
    'Your system may now ask for a keyring password. Quorvanel uses the keyring to keep your sign-in encrypted.',
  'desktop.boot.failed_title': 'Quorvanel couldn’t finish starting',
  'desktop.boot.failed_body': 'Close and reopen the app. Your local conversations have not been changed.',
  'desktop.update.title': 'Quorvanel update',
  'desktop.update.description': 'Check for a newer signed version of Quorvanel.',
  'desktop.update.available_short': 'Update available',
  'desktop.update.restart_ready': 'Restart to update',
  'desktop.update.downloading_percent': 'Downloading… {percent}%',
  'desktop.update.checking': 'Checking for updates…',
  'desktop.update.available': 'Quorvanel {version} is available.',
  'desktop.update.downloading': 'Downloading the signed update. You can keep using Quorvanel.',
  'desktop.update.ready': 'Quorvanel {version} is ready to install.',
  'desktop.update.up_to_date': 'Quorvanel {version} is up to date.',
  'desktop.update.unsupported': 'Updates are available in an installed macOS build.',
  'desktop.update.release_notes': 'Release notes',
  'desktop.update.release_notes_empty': 'This release contains improvements and fixes.',
  'desktop.update.later': 'Later',
  'desktop.update.download': 'Download update',
  'desktop.update.restart': 'Restart',
  'desktop.update.retry': 'Try again',
  'desktop.update.check': 'Check for updates',
  'desktop.update.error.network': 'Quorvanel couldn’t reach the update server. Check your connection and try again.',
  'desktop.update.error.invalid_release':
    'The update metadata could not be verified. Quorvanel did not download or install it.',
  'desktop.update.error.download': 'The update download did not finish. Try again when your connection is stable.',
  'desktop.update.error.unknown': 'Quorvanel couldn’t complete the update check. Try again.',
  'desktop.recovery.restarting': 'Restarting Quorvanel…',
  'desktop.recovery.verification_title': 'Quorvanel couldn’t verify your sign-in',
  'desktop.recovery.verification_body':
    'Your local profiles remain locked until the server can verify the current session. Check your connection and try again. Nothing has been changed or uploaded.',
  'desktop.recovery.session_title': 'Your saved sign-in needs to be renewed',
  'desktop.recovery.session_body':
    'The saved session is expired or no longer valid. Try again to refresh it, or sign out and sign in again. Local profiles remain unchanged.',
  'desktop.recovery.configuration_title': 'Desktop connection is not configured',
  'desktop.recovery.configuration_body':
    'Quorvanel cannot verify an account with the current server settings. Check the Desktop environment configuration, then restart the app.',
  'desktop.recovery.secure_storage_title': 'Secure sign-in storage is unavailable',
  'desktop.recovery.secure_storage_body':
    'Quorvanel will not store or use account credentials without operating-system encryption. Enable the system credential service, then try again.',
  'desktop.recovery.profile_title': 'This local profile couldn’t be opened',
  'desktop.recovery.profile_body':
    'Quorvanel kept the profile closed to protect its data. Restart the app and try again; no existing local profile was deleted.',
  'desktop.recovery.profile_too_new_body':
    'A newer version of Quorvanel has used this profile. Update the app, then start it again. Nothing in the profile has been changed.',
  'desktop.recovery.profile_disk_full_body':
    'There is no space left on the disk. Free some space, then try again. Nothing in the profile has been changed.',
  'desktop.recovery.profile_read_only_body':
    'Quorvanel is not allowed to write to the folder of this profile. Allow it, then try again. Nothing in the profile has been changed.',
  'desktop.recovery.profile_damaged_body':
    'The file of this profile is damaged. Quorvanel can set it aside, keep everything in it that can still be read, and fetch what is missing from the cloud.',
  'desktop.recovery.profile_set_aside': 'Set aside and restart',
  'desktop.recovery.restart_loop_title': 'Quorvanel stopped a restart loop',
  'desktop.recovery.restart_loop_body':
    'The same sign-in and profile state was still unavailable after an automatic restart, so Quorvanel stayed open instead of restarting again. Your local data remains locked and unchanged. Check your connection, retry once, or sign out.',
  'desktop.recovery.retry': 'Restart and try again',
  'desktop.account_conflict.title': 'An older local profile needs your choice',
  'desktop.account_conflict.body':
    'Quorvanel kept the existing local profile locked because it could not safely assign it to the current account. You can recover it when ownership is clear, or preserve it and create a separate profile for this account.',
  'desktop.account_conflict.sign_out': 'Sign out',
  'desktop.account_conflict.signing_out': 'Signing out…',
  'desktop.legacy_claim.title': 'Use this existing local profile?',
  'desktop.legacy_claim.checking_title': 'Checking this local profile',
  'desktop.legacy_claim.checking_body':
    'Quorvanel is securely verifying your signed-in account before offering any recovery option.',
  'desktop.legacy_claim.verification_failed_title': 'Quorvanel couldn’t verify your account',
  'desktop.legacy_claim.verification_failed_body':
    'Recovery stays locked when the server cannot verify the current sign-in. Check your connection and try again. No local data has been changed or uploaded.',
  'desktop.legacy_claim.verified_body':
    'This profile was created by an older Quorvanel version without an account binding. Its saved identity matches your verified account. Nothing will be deleted, but continuing will permanently bind this local profile to the account you are signed in with.',
  'desktop.legacy_claim.unverified_body':
    'This profile was created by an older Quorvanel version, but it contains no saved account identity that Quorvanel can verify. Continue only if you are certain this computer’s conversations belong to your signed-in account.',
  'desktop.legacy_claim.authority_unverified_body':
    'This older profile is bound to your verified account, but it does not record which Quorvanel deployment created it. Confirm the current deployment before using it, or preserve it and create a separate profile. No local data has been changed.',
  'desktop.legacy_claim.authority_confirm_body':
    'Bind this profile to the current Quorvanel deployment for {account}? This permanent safeguard prevents the same account ID from reusing the profile in localhost, staging, or another production environment. It does not delete any data.',
  'desktop.legacy_claim.authority_conflict_body':
    'This local profile is already bound to a different Quorvanel deployment. The current deployment will not open, change, or overwrite it.',
  'desktop.legacy_claim.invalid_binding_body':
    'The local profile’s ownership record is damaged or unreadable. Quorvanel will not overwrite it or expose the profile. No local data has been changed.',
  'desktop.legacy_claim.identity_conflict_body':
    'The identity saved by an older Quorvanel version points to a different account. This profile cannot be claimed by the account currently signed in.',
  'desktop.legacy_claim.pristine_body':
    'This older local profile contains no user data. Quorvanel can safely bind the empty cache to your verified account after you confirm.',
  'desktop.legacy_claim.retry_body':
    'The profile state changed while Quorvanel was starting. Restart the secure check to continue.',
  'desktop.legacy_claim.claim_failed':
    'The profile was not claimed because its ownership or sign-in state changed. Review the updated result and try again.',
  'desktop.legacy_claim.claiming': 'Securing profile…',
  'desktop.legacy_claim.use_profile': 'Use this local profile',
  'desktop.legacy_claim.review': 'Review ownership',
  'desktop.legacy_claim.retry_verification': 'Verify again',
  'desktop.legacy_claim.retry_startup': 'Check again',
  'desktop.legacy_claim.confirm_title': 'Confirm ownership of this profile',
  'desktop.legacy_claim.confirm_body':
    'Quorvanel could not prove who created these local conversations. Bind them to {account} only if you are certain they belong to this account. This binding is permanent and does not delete any data.',
  'desktop.legacy_claim.current_account': 'the current signed-in account',
  'desktop.legacy_claim.cancel': 'Cancel',
  'desktop.legacy_claim.confirm': 'Yes, bind this profile',
  'desktop.legacy_claim.create_new_profile': 'Create a separate profile',
  'desktop.legacy_claim.new_profile_title': 'Create a separate profile for this account?',
  'desktop.legacy_claim.new_profile_body':
    'The older local profile will stay exactly where it is and remain locked. Quorvanel will create a separate local cache for the current account and sync its cloud data there. Nothing in the older profile will be deleted or overwritten.',
  'desktop.legacy_claim.creating_new_profile': 'Creating profile…',
  'desktop.legacy_claim.confirm_new_profile': 'Create separate profile',
  'desktop.legacy_claim.new_profile_failed':
    'Quorvanel could not create the separate profile because the sign-in or profile state changed. Verify the account and try again.',
  'desktop.legacy_claim.unreadable_title': 'The older local profile can’t be opened',
  'desktop.legacy_claim.unreadable_body':
    'Quorvanel left the unreadable profile untouched. You can preserve it and create a separate profile for the current account; no file in the older profile will be changed or deleted.',
} as const;
