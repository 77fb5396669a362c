import { useLocale } from '../i18n/localeStore';
import { AppIcon } from '../kit/icons/AppIcon';
import { retryUnsavedChanges, useUnsavedChangesStore } from '../mirror/unsavedChanges';
import './UnsavedChangesNotice.css';

/** Stays for as long as something on the screen could not be written to the disk. It is tried again without a click, too. */
export function UnsavedChangesNotice() {
  const { t } = useLocale();
  const hasUnsavedChanges = useUnsavedChangesStore((state) => state.hasUnsavedChanges);
  return (
    <div role="status" className="qv-unsaved-changes">
      {hasUnsavedChanges && (
        <button type="button" onClick={retryUnsavedChanges}>
          <AppIcon name="warning" size={16} />
          {t('notes.save_failed')}
        </button>
      )}
    </div>
  );
}
