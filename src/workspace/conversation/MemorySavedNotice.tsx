import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { openSettings } from '../../places/openSettings';
import './MemorySavedNotice.css';

/** Shown below a message from which a memory was saved. Links to the list of all memories. */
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
