import { APP_VERSION } from '../../../common/buildSettings';
import { checkForDesktopUpdate, openDesktopUpdateDialog } from '../../foundation/desktopUpdateStore';
import { privacyUrl, termsUrl } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { SettingsRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';
import './AboutSettingsPage.css';

export function AboutSettingsPage() {
  const { t, locale } = useLocale();
  return (
    <>
      <ProductCard />
      <SettingsSection title={t('settings.about.legal')} anchor="legal">
        <SettingsRow label={t('settings.about.terms_of_service')}>
          <AboutLinkButton href={termsUrl(locale)} label={t('settings.about.terms_of_service')} />
        </SettingsRow>
        <SettingsRow label={t('settings.about.privacy_policy')}>
          <AboutLinkButton href={privacyUrl(locale)} label={t('settings.about.privacy_policy')} />
        </SettingsRow>
      </SettingsSection>
      {window.desktopBridge?.desktopUpdate && <UpdateSection />}
      <p className="settings-about-foot">{t('settings.about.copyright', { year: new Date().getFullYear() })}</p>
    </>
  );
}

function ProductCard() {
  const { t } = useLocale();
  return (
    <section data-section="about" className="settings-section settings-section-card">
      <div className="settings-product">
        <img src="/icon-192.png" alt="" />
        <div>
          <h2 className="qv-section-title">Quorvanel</h2>
          <p className="settings-description selectable">{t('settings.about.version', { version: APP_VERSION })}</p>
        </div>
      </div>
      <p className="settings-product-description">{t('settings.about.description')}</p>
    </section>
  );
}

function AboutLinkButton({ href, label }: { href: string; label: string }) {
  const { t } = useLocale();
  return (
    <a
      className="qv-button qv-button--plain"
      aria-label={`${t('settings.about.view')}: ${label}`}
      href={href}
      target="_blank"
      rel="noopener noreferrer"
    >
      {t('settings.about.view')}
      <AppIcon name="external" size={13} />
    </a>
  );
}

/** Checks for updates. The update dialog shows the progress. */
function UpdateSection() {
  const { t } = useLocale();
  return (
    <SettingsSection title={t('desktop.update.title')} anchor="updates">
      <SettingsRow label={t('desktop.update.description')}>
        <Button
          onClick={() => {
            openDesktopUpdateDialog();
            void checkForDesktopUpdate();
          }}
        >
          {t('desktop.update.check')}
        </Button>
      </SettingsRow>
    </SettingsSection>
  );
}
