import { useLateKeyringRequests } from '../../foundation/account/keyringQuestion';
import { useUserStore } from '../../foundation/account/userStore';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import './KeyringNotice.css';

/**
 * Explains the system's question about the keyring, before or during sign-in. At the top of the window, because most
 * desktops ask in the middle of the screen.
 */
export function KeyringNotice() {
  const { t } = useLocale();
  const isWaiting = useLateKeyringRequests(({ count }) => count > 0);
  const isSignedIn = useUserStore((state) => state.isAuthenticated);
  return (
    <div aria-live="polite" className="qv-keyring-notice">
      {isWaiting && !isSignedIn && (
        <p className="qv-notice">
          <AppIcon name="info" size={16} />
          {t('desktop.boot.keyring')}
        </p>
      )}
    </div>
  );
}
