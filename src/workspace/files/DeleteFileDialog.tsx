import { useId } from 'react';
import type { LibraryFile } from '../../foundation/api/filesApi';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { AppIcon } from '../../kit/icons/AppIcon';

interface DeleteFileDialogProps {
  file: LibraryFile;
  onClose: () => void;
  onDelete: () => void;
}

export function DeleteFileDialog({ file, onClose, onDelete }: DeleteFileDialogProps) {
  const { t } = useLocale();
  const titleId = useId();
  return (
    <Dialog role="alertdialog" labelledBy={titleId} describedBy={`${titleId}-body`} width={360} onClose={onClose}>
      <span className="qv-delete-badge">
        <AppIcon name="trash" size={18} />
      </span>
      <h2 id={titleId} className="qv-dialog-title">
        {t('chat.files.delete_confirm_title')}
      </h2>
      <p id={`${titleId}-body`} className="qv-dialog-message">
        {t('chat.files.delete_confirm_body', { name: file.file_name })}
      </p>
      <div className="qv-dialog-actions">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button variant="danger" data-initial-focus onClick={onDelete}>
          {t('chat.files.delete')}
        </Button>
      </div>
    </Dialog>
  );
}
