/*
 * Shows a download offer that suits the detected system, unless this device remembers that it was
 * closed. Closing it both hides it now and stores the choice for later visits.
 */
import { useState } from 'react';
import { readDeviceStorage, writeDeviceStorage } from '../../foundation/device/deviceStorage';
import { detectPlatform, isMobilePlatform, openExternalLink } from '../../foundation/device/runtime';
import { PLATFORM_DOWNLOAD_LINKS } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import './DownloadAppBanner.css';

/**
 * With a different key, the banner would come back for everyone who has closed it.
 */
const DISMISSED_KEY = 'quorvanel:download-banner-dismissed';

/** Offers visitors of the web build the app for their system, until they close the banner. */
export function DownloadAppBanner() {
  const { t } = useLocale();
  // The function form reads the storage only when the banner is mounted, not on each rendering.
  const [isDismissed, setIsDismissed] = useState(() => readDeviceStorage(DISMISSED_KEY) === '1');
  if (isDismissed) return null;

  const detected = detectPlatform();
  // An unknown system gets the generic entry, for the link as well as for the button's text.
  const platform = detected === 'unknown' ? 'generic' : detected;
  const isMobile = isMobilePlatform(detected);
  return (
    <aside className="qv-notice qv-download-banner">
      <AppIcon name={isMobile ? 'device' : 'download'} size={18} />
      <p>
        <strong>{t(isMobile ? 'welcome.download.title_mobile' : 'welcome.download.title')}</strong>
        {t(isMobile ? 'welcome.download.description_mobile' : 'welcome.download.description')}
      </p>
      <Button size="small" onClick={() => openExternalLink(PLATFORM_DOWNLOAD_LINKS[platform])}>
        {t(`welcome.download.button_${platform}`)}
      </Button>
      <TooltipIconButton
        label={t('common.close')}
        icon="close"
        onClick={() => {
          // The stored value alone wouldn't hide the banner, because it isn't read again while
          // mounted.
          writeDeviceStorage(DISMISSED_KEY, '1');
          setIsDismissed(true);
        }}
      />
    </aside>
  );
}
