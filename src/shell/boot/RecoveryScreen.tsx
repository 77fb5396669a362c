import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../kit/Button';
import { BootNotice } from './BootNotice';
import { SignOutButton } from './SignOutButton';
import type { BootState } from './useBootState';

type Texts = { title: LabelKey; body: LabelKey };

const VERIFICATION = textsOf('verification');

const RECOVERY_TEXTS = {
  'refresh-required': VERIFICATION,
  'verification-unavailable': VERIFICATION,
  'session-invalid': textsOf('session'),
  'configuration-invalid': textsOf('configuration'),
  'secure-storage-unavailable': textsOf('secure_storage'),
  'relaunch-blocked': textsOf('restart_loop'),
  'profile-error': textsOf('profile'),
  failed: { title: 'desktop.boot.failed_title', body: 'desktop.boot.failed_body' },
} satisfies Partial<Record<BootState, Texts>>;

export type RecoveryState = keyof typeof RECOVERY_TEXTS;

export function isRecoveryState(state: BootState): state is RecoveryState {
  return state in RECOVERY_TEXTS;
}

/** Says why the app stays closed, and that nothing is lost. */
export function RecoveryScreen({ state, onRestart }: { state: RecoveryState; onRestart: () => void }) {
  const { t } = useLocale();
  const { title, body } = RECOVERY_TEXTS[state];
  return (
    <BootNotice role="alert" title={t(title)} body={t(body)}>
      <Button variant="primary" onClick={onRestart}>
        {t('desktop.recovery.retry')}
      </Button>
      <SignOutButton />
    </BootNotice>
  );
}

function textsOf(
  kind: 'verification' | 'session' | 'configuration' | 'secure_storage' | 'restart_loop' | 'profile',
): Texts {
  return { title: `desktop.recovery.${kind}_title`, body: `desktop.recovery.${kind}_body` };
}
