import { Fragment, useEffect, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import './ShortcutRow.css';

/** The keys for Quick Ask, which only the desktop can assign. If there are none, Quick Ask can be opened from here. */
export function QuickAskShortcutRow() {
  const { t } = useLocale();
  /** Undefined until the host has responded. */
  const [keys, setKeys] = useState<string | null>();
  const [canAsk, setCanAsk] = useState(false);

  useEffect(() => {
    const bridge = window.desktopBridge;
    bridge?.invoke('quick-ask:get-keys').then(
      (found) => {
        setKeys(found.keys);
        setCanAsk(found.canAsk);
      },
      () => setKeys(null),
    );
    // The keys may arrive later, because the desktop may ask the user first.
    return bridge?.on('quick-ask:keys-changed', setKeys);
  }, []);

  return (
    <div className="settings-row settings-shortcut">
      <p className="settings-row-label settings-row-text">{t('shortcuts.quick_ask')}</p>
      {keys && (
        <span className="settings-shortcut-keys">
          {keys.split('+').map((part) => (
            <Fragment key={part}>
              <kbd>{part}</kbd>{' '}
            </Fragment>
          ))}
        </span>
      )}
      {keys === null && canAsk && (
        <Button
          size="small"
          aria-label={`${t('settings.shortcuts.set_up')}: ${t('shortcuts.quick_ask')}`}
          onClick={() => void window.desktopBridge?.invoke('quick-ask:ask-for-keys').catch(() => {})}
        >
          {t('settings.shortcuts.set_up')}
        </Button>
      )}
      {keys === null && (
        <Button
          size="small"
          aria-label={`${t('settings.shortcuts.open')}: ${t('shortcuts.quick_ask')}`}
          onClick={() => void window.desktopBridge?.invoke('quick-ask:open').catch(() => {})}
        >
          {t('settings.shortcuts.open')}
        </Button>
      )}
    </div>
  );
}
