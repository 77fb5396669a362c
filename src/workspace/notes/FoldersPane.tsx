import { memo } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { FolderList } from './FolderList';

/** Memoized, because the page renders again with each letter that is typed in a note. */
export const FoldersPane = memo(function FoldersPane() {
  const { t } = useLocale();
  return (
    <aside className="qv-notes-pane qv-folders" aria-label={t('notes.folders')}>
      <div className="qv-notes-head">
        <h1 className="qv-section-title">{t('notes.title')}</h1>
      </div>
      <FolderList />
    </aside>
  );
});
