import { useLocale } from '../../i18n/localeStore';
import { FolderList } from './FolderList';

export function FoldersPane() {
  const { t } = useLocale();
  return (
    <aside className="qv-notes-pane qv-folders" aria-label={t('notes.folders')}>
      <div className="qv-notes-head">
        <h1 className="qv-section-title">{t('notes.title')}</h1>
      </div>
      <FolderList />
    </aside>
  );
}
