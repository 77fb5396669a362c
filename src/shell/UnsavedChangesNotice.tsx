import { useLocale } from '../i18n/localeStore';
import { AppIcon } from '../kit/icons/AppIcon';
import { retryUnsavedChanges, useUnsavedChangesStore } from '../mirror/unsavedChanges';
import './UnsavedChangesNotice.css';

/** Shown while changes can't be written to the disk. The app retries automatically; a click retries at once. */
export function UnsavedChangesNotice() {
  const { t } = useLocale();
  const hasUnsavedChanges = useUnsavedChangesStore((state) => state.hasUnsavedChanges);
  return (
    <div aria-live="polite" className="qv-unsaved-changes">
      {hasUnsavedChanges && (
        <button type="button" onClick={retryUnsavedChanges}>
          <AppIcon name="warning" size={16} />
          {t('notes.save_failed')}
        </button>
      )}
    </div>
  );
}
