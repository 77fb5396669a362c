/*
 * Lets the user pick several files of the library in a dialog. The files are requested once on
 * mount, narrowed by the caller's accept, and shown as toggle buttons. The selection is kept as a
 * list of IDs, which is turned back into files only on confirming. It returns the library's
 * entries without their content.
 */
import { useEffect, useId, useState } from 'react';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { formatBytes } from '../../i18n/formatBytes';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { AppIcon } from '../../kit/icons/AppIcon';
import { FileTypeBadge } from '../../kit/icons/FileTypeBadge';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import './LibraryFilePickerModal.css';

/**
 * Just one page is requested, so this also limits how many files can be offered.
 */
const LIBRARY_PICKER_PAGE_SIZE = 100;

/**
 * The dialog doesn't hide itself: the caller has to stop rendering it in onClose.
 */
interface LibraryFilePickerModalProps {
  title: string;
  confirmLabel: string;
  /** Returns whether the caller can use the file. All others are hidden. */
  accept?: (file: LibraryFile) => boolean;
  onPick: (files: LibraryFile[]) => void;
  onClose: () => void;
}

/** Lists the latest files of the account's library. The caller has to download the ones that were picked. */
export function LibraryFilePickerModal({ title, confirmLabel, accept, onPick, onClose }: LibraryFilePickerModalProps) {
  const { t, locale } = useLocale();
  const titleId = useId();
  // A single state for the request and its result, so a list can't exist together with a loading
  // or failed flag.
  const [library, setLibrary] = useState<readonly LibraryFile[] | 'loading' | 'failed'>('loading');
  const [selectedIds, setSelectedIds] = useState<readonly string[]>([]);

  useEffect(() => {
    // Set on unmount, so that a reply arriving after the dialog was closed is ignored.
    let isClosed = false;
    void filesApi.list({ limit: LIBRARY_PICKER_PAGE_SIZE }).then((reply) => {
      if (!isClosed) setLibrary(reply.success ? reply.data.items : 'failed');
    });
    return () => {
      isClosed = true;
    };
  }, []);

  // Without accept, the call gives undefined and each file is kept. Loading and failure count as
  // an empty list here, and the texts below tell them apart.
  const files = typeof library === 'string' ? [] : library.filter((file) => accept?.(file) ?? true);
  // Works on the latest IDs, so quick clicks in a row don't overwrite each other. With a and b
  // selected, toggling a leaves b, and toggling it again gives b, a.
  const toggle = (id: string) =>
    setSelectedIds((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]));

  function confirm() {
    // The dialog is closed before the files are handed over, so whatever onPick opens or shows
    // comes after it.
    onClose();
    // Filters the shown files instead of mapping the IDs, which gives the order of the library,
    // not that of the clicks.
    onPick(files.filter(({ id }) => selectedIds.includes(id)));
  }

  return (
    <Dialog labelledBy={titleId} width={460} className="qv-dialog qv-library-picker" onClose={onClose}>
      <header>
        <div>
          <h2 id={titleId} className="qv-dialog-title">
            {title}
          </h2>
          <p className="qv-dialog-message">{t('library.picker.desc')}</p>
        </div>
        <TooltipIconButton label={t('common.close')} icon="close" onClick={onClose} />
      </header>
      <div className="qv-library-picker-files">
        {library === 'loading' && [1, 2, 3].map((row) => <div key={row} className="qv-skeleton" />)}
        {library !== 'loading' && files.length === 0 && (
          <p>{library === 'failed' ? t('library.picker.failed') : t('library.picker.empty')}</p>
        )}
        {files.map((file) => {
          const isSelected = selectedIds.includes(file.id);
          const date = new Date(file.created_at).toLocaleDateString(locale, { month: 'short', day: 'numeric' });
          return (
            <button
              key={file.id}
              type="button"
              className="qv-menu-item"
              aria-pressed={isSelected}
              onClick={() => toggle(file.id)}
            >
              <FileTypeBadge fileName={file.file_name} mimeType={file.mime_type} size={30} />
              <span className="qv-menu-item-label">
                {file.file_name}
                <small>{`${formatLibraryFileSize(file.file_size)} · ${date}`}</small>
              </span>
              {isSelected && <AppIcon name="check" size={15} className="qv-menu-item-check" />}
            </button>
          );
        })}
      </div>
      <div className="qv-dialog-actions">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button variant="primary" disabled={selectedIds.length === 0} onClick={confirm}>
          {selectedIds.length > 0 ? `${confirmLabel} (${selectedIds.length})` : confirmLabel}
        </Button>
      </div>
    </Dialog>
  );
}

/**
 * Shows a decimal only for values below 100 in their unit: 1024 bytes become "1.0 KB", and 102400
 * become "100 KB".
 */
export function formatLibraryFileSize(bytes: number): string {
  return formatBytes(bytes, { decimalBelow: 100 });
}
