import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { openSettings } from '../../places/openSettings';
import './MemorySavedNotice.css';

/** Tells the user that something was learned from a message, and leads to all that is known. */
export function MemorySavedNotice() {
  const { t } = useLocale();
  return (
    <div className="qv-memory-saved">
      <AppIcon name="brain" size={13} />
      {t('chat.memory_saved')}
      <span aria-hidden>·</span>
      <button type="button" onClick={() => openSettings('personalization')}>
        {t('chat.memory_manage')}
      </button>
    </div>
  );
}
