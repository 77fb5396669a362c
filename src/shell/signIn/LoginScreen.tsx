/*
 * Offers three ways to sign in: a provider in the system's browser, an email form, and a QR code
 * for a phone. The browser hook and the email form share one error and one notice, and both finish
 * by handing a profile to `enter`, which passes it to the user store. The QR panel gets no
 * callback here, because its own hook logs the user in and shows its progress over the code.
 * `isBusy` joins the progress of the first two ways, so their buttons can't start a second attempt
 * while one is under way.
 */
import { type ReactNode, useRef, useState } from 'react';
import { ZibboMascotIcon } from '../../chat/models/ZibboMascotIcon';
import { takeEndElsewhere } from '../../foundation/account/sessionEnd';
import type { ServerUserProfile } from '../../foundation/account/userProfile';
import { useUserStore } from '../../foundation/account/userStore';
import { SITE_ORIGIN } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { announce } from '../../kit/announce';
import { Button } from '../../kit/Button';
import { ButtonPlace } from '../../kit/ButtonPlace';
import { AppIcon } from '../../kit/icons/AppIcon';
import type { OAuthProvider } from './buildDesktopOAuthHandoffUrl';
import { EmailForm, type LoginMode } from './EmailForm';
import { LanguageMenuButton } from './LanguageMenuButton';
import { ProviderMark } from './ProviderMark';
import { QrLoginPanel } from './QrLoginPanel';
import { useBrowserSignIn } from './useBrowserSignIn';
import './LoginScreen.css';

/** Shown in the main window while no user is signed in. In the desktop app, every sign-in restarts the app. */
export function LoginScreen() {
  const { t } = useLocale();
  // Also decides whether the QR panel is mounted. Switching to "register" removes it, which
  // cancels its session, and switching back creates a new one.
  const [mode, setMode] = useState<LoginMode>('signin');
  const [isFormOpen, setIsFormOpen] = useState(false);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const [isEntering, setIsEntering] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // The initializer runs when the screen mounts and not on later renders, so a notice that has
  // been cleared doesn't come back.
  const [notice, setNotice] = useState(() => (takeEndElsewhere() ? t('desktop.recovery.session_title') : null));
  const browser = useBrowserSignIn({ onSignedIn: enter, setError, setNotice });
  const providers = useRef<HTMLDivElement>(null);
  // `browser.provider` is set from the click until the attempt ends. With Google pending, both
  // provider buttons and the email button are disabled, although `isSubmitting` is still false.
  const isBusy = isSubmitting || isEntering || browser.provider !== null;
  const isRegistering = mode === 'register';

  /** The app now restarts with the account, so the screen stays busy until then. */
  function enter(user: ServerUserProfile) {
    // The browser hook clears its provider before it calls this function. Without this flag, which
    // nothing here resets, the buttons would become usable again during the login.
    setIsEntering(true);
    setNotice(t('auth.qr.connecting'));
    useUserStore.getState().login(user);
  }

  // Closes the email form and drops messages that belong to the previous mode.
  // `onConfirmationNeeded` calls `setMode` directly instead, so the form stays open and its
  // messages remain.
  function switchMode(next: LoginMode) {
    setMode(next);
    setIsFormOpen(false);
    setError(null);
    setNotice(null);
    // Reads `next`, because `mode` still holds the old value during this call.
    announce(t(next === 'register' ? 'auth.email.create_account' : 'auth.email.sign_in'));
  }

  // Called as a plain function, not used as a component: a component type created anew in each
  // render would remount its button and lose the focus. The `aria-label` keeps the button's name
  // while the mark and the text are hidden.
  const providerButton = (provider: OAuthProvider, name: string) => (
    <Button
      size="large"
      aria-label={name}
      busy={browser.provider === provider}
      disabled={isBusy}
      onClick={() => browser.startDesktopOAuthHandoff(provider)}
    >
      {browser.provider !== provider && (
        <>
          <ProviderMark provider={provider} /> {name}
        </>
      )}
    </Button>
  );

  return (
    <div className="qv-login">
      <header className="qv-login-header">
        <SiteLink path="" className="qv-login-brand">
          <ZibboMascotIcon size={32} />
          Quorvanel
        </SiteLink>
        <LanguageMenuButton />
      </header>

      <main className="qv-login-panel">
        <div className="qv-login-form">
          <h1>{t(isRegistering ? 'auth.email.create_account' : 'auth.email.sign_in')}</h1>
          <p className="qv-login-subtitle">
            {t(isRegistering ? 'auth.login.welcome_register' : 'auth.login.welcome_signin')}
          </p>
          <div ref={providers} className="qv-login-providers">
            {providerButton('google', 'Google')}
            {providerButton('github', 'GitHub')}
          </div>
          <div className="qv-login-divider">{t('auth.login.divider_or')}</div>

          {error && (
            <p role="alert" className="qv-notice qv-notice--danger">
              <AppIcon name="error" size={16} />
              {error}
            </p>
          )}
          {notice && (
            <p role="status" className="qv-notice">
              <AppIcon name="info" size={16} />
              {notice}
            </p>
          )}
          {browser.provider && (
            <Button
              size="large"
              onClick={() => {
                // This button disappears, so the focus returns to the one that started the sign-in.
                providers.current?.querySelector<HTMLElement>('[aria-busy="true"]')?.focus();
                // Clears the provider, and with it the busy state by which the button was found
                // above, so the focus has to move first.
                browser.cancelDesktopOAuthHandoff();
              }}
            >
              {t('common.cancel')}
            </Button>
          )}

          <EmailForm
            mode={mode}
            isOpen={isFormOpen}
            isBusy={isBusy}
            isSubmitting={isSubmitting || isEntering}
            onSubmittingChange={setIsSubmitting}
            onSignedIn={enter}
            onConfirmationNeeded={() => setMode('signin')}
            setError={setError}
            setNotice={setNotice}
          />
          <ButtonPlace>
            {!isFormOpen && (
              <Button variant="ink" size="large" icon="mail" disabled={isBusy} onClick={() => setIsFormOpen(true)}>
                {t('auth.login.continue_email')}
              </Button>
            )}
          </ButtonPlace>

          <p className="qv-login-switch">
            {isRegistering ? `${t('auth.login.have_account_q')} ` : t('auth.qr.no_account_prefix')}
            <button type="button" className="qv-link" onClick={() => switchMode(isRegistering ? 'signin' : 'register')}>
              {t(isRegistering ? 'auth.email.sign_in' : 'auth.qr.no_account_cta')}
            </button>
          </p>
        </div>

        {!isRegistering && (
          <section className="qv-login-phone">
            <QrLoginPanel size={152} autoRefresh>
              <ZibboMascotIcon size={26} />
            </QrLoginPanel>
            <div>
              <h2>{t('auth.login.qr_title')}</h2>
              <p>{t('auth.qr.subtitle')}</p>
            </div>
          </section>
        )}
      </main>

      <footer className="qv-login-terms">
        {t('auth.terms_notice_prefix')}
        <SiteLink path="/terms">{t('auth.footer_terms')}</SiteLink>
        {t('auth.terms_notice_and')}
        <SiteLink path="/privacy">{t('auth.footer_privacy')}</SiteLink>
        {t('auth.terms_notice_suffix')}
      </footer>
    </div>
  );
}

/**
 * Appends `path` to the origin unchanged, so it must be empty or start with a slash: "/terms"
 * leads to that page, and "" to the site's start page.
 */
function SiteLink({ path, className, children }: { path: string; className?: string; children: ReactNode }) {
  return (
    <a href={`${SITE_ORIGIN}${path}`} target="_blank" rel="noopener noreferrer" className={className}>
      {children}
    </a>
  );
}
