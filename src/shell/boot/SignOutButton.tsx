import { useState } from 'react';
import { useUserStore } from '../../foundation/account/userStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';

interface SignOutButtonProps {
  disabled?: boolean;
  onSigningOutChange?: (isSigningOut: boolean) => void;
}

/** A button on every recovery screen. Signing out restarts the app without an account. */
export function SignOutButton({ disabled = false, onSigningOutChange }: SignOutButtonProps) {
  const { t } = useLocale();
  const [isSigningOut, setIsSigningOut] = useState(false);

  async function signOut() {
    const change = (isRunning: boolean) => {
      setIsSigningOut(isRunning);
      onSigningOutChange?.(isRunning);
    };
    change(true);
    await useUserStore
      .getState()
      .logout()
      .catch(() => {});
    change(false);
  }

  return (
    <Button disabled={disabled || isSigningOut} onClick={signOut}>
      {t(isSigningOut ? 'desktop.account_conflict.signing_out' : 'desktop.account_conflict.sign_out')}
    </Button>
  );
}
