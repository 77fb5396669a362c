import { useEffect, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { dbService } from '../../persistence/dbService';
import { BootNotice } from './BootNotice';
import { SignOutButton } from './SignOutButton';
import type { BootState } from './useBootState';

type Texts = { title: LabelKey; body: LabelKey };

const VERIFICATION = textsOf('verification');
const PROFILE = textsOf('profile');
const FAILED: Texts = { title: 'desktop.boot.failed_title', body: 'desktop.boot.failed_body' };

const RECOVERY_TEXTS = {
  'refresh-required': VERIFICATION,
  'verification-unavailable': VERIFICATION,
  'session-invalid': textsOf('session'),
  'configuration-invalid': textsOf('configuration'),
  'secure-storage-unavailable': textsOf('secure_storage'),
  'relaunch-blocked': textsOf('restart_loop'),
  'profile-too-new': { ...PROFILE, body: 'desktop.recovery.profile_too_new_body' },
  'profile-disk-full': { ...PROFILE, body: 'desktop.recovery.profile_disk_full_body' },
  'profile-read-only': { ...PROFILE, body: 'desktop.recovery.profile_read_only_body' },
  'profile-damaged': { ...PROFILE, body: 'desktop.recovery.profile_damaged_body' },
  'profile-error': PROFILE,
  'cloud-failed': FAILED,
  failed: FAILED,
} satisfies Partial<Record<BootState, Texts>>;

type RecoveryState = keyof typeof RECOVERY_TEXTS;

export function isRecoveryState(state: BootState): state is RecoveryState {
  return state in RECOVERY_TEXTS;
}

interface RecoveryScreenProps {
  state: RecoveryState;
  onRestart(failureLog?: string, prepare?: () => Promise<unknown>): void;
}

/** Explains why the app can't open, and that no data is lost. */
export function RecoveryScreen({ state, onRestart }: RecoveryScreenProps) {
  const { t } = useLocale();
  const { title, body } = RECOVERY_TEXTS[state];
  const cloudFailure = useCloudFailure(state);
  const isDamaged = state === 'profile-damaged';
  const setAside = () =>
    onRestart('[desktop] Damaged profile could not be set aside:', dbService.localProfile.setAsideDamagedProfile);
  return (
    <BootNotice role="alert" title={t(title)} body={t(body)} problem={cloudFailure}>
      {isDamaged && (
        <Button variant="primary" onClick={setAside}>
          {t('desktop.recovery.profile_set_aside')}
        </Button>
      )}
      <Button variant={isDamaged ? 'plain' : 'primary'} onClick={() => onRestart()}>
        {t('desktop.recovery.retry')}
      </Button>
      <SignOutButton />
    </BootNotice>
  );
}

/** Returns the reason that the cloud has given for not starting. */
function useCloudFailure(state: RecoveryState): string | undefined {
  const [reason, setReason] = useState<string>();
  useEffect(() => {
    if (state !== 'cloud-failed') return;
    dbService.localProfile.getBootstrapState().then(
      (profile) => setReason(profile.reason),
      () => {}, // the general text remains
    );
  }, [state]);
  return reason;
}

function textsOf(
  kind: 'verification' | 'session' | 'configuration' | 'secure_storage' | 'restart_loop' | 'profile',
): Texts {
  return { title: `desktop.recovery.${kind}_title`, body: `desktop.recovery.${kind}_body` };
}
