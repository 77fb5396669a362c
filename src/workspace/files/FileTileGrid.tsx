/*
 * Draws the library's files as a grid of tiles, along with a placeholder grid of the same list
 * class for the time when files are loading. Each tile shows a preview button, a mark for
 * generated files, and the name, size and date. Opening and deleting go through callbacks from the
 * parent, while the download is started by the tile itself.
 */
import { memo } from 'react';
import type { LibraryFile } from '../../foundation/api/filesApi';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { formatFileSize } from '../../library/formatFileSize';
import { formatListTime } from '../pages/formatListTime';
import { FileThumbnail } from './FileThumbnail';
import type { FileActions } from './filesView';
import { GeneratedMark } from './GeneratedMark';
import { downloadLibraryFile } from './openLibraryFile';

/**
 * The callbacks are spread into each tile, whose memo compares props by identity. The parent
 * therefore has to pass the same onOpen and onDelete on each render, or all tiles render again.
 */
export function FileTileGrid({ files, ...actions }: FileActions & { files: readonly LibraryFile[] }) {
  return (
    <ul className="qv-file-grid">
      {files.map((file) => (
        <FileTile key={file.id} file={file} {...actions} />
      ))}
    </ul>
  );
}

/** Memoized, so that it doesn't render again when more files are loaded below. */
const FileTile = memo(function FileTile({ file, onOpen, onDelete }: FileActions & { file: LibraryFile }) {
  const { t } = useLocale();
  return (
    <li className="qv-file-tile">
      <button type="button" className="qv-file-preview" aria-label={file.file_name} onClick={() => onOpen(file)}>
        <FileThumbnail file={file} isLarge />
      </button>
      {file.origin === 'generated' && <GeneratedMark size={12} className="qv-file-origin" />}
      <div className="qv-file-actions">
        <button
          type="button"
          className="qv-file-action"
          aria-label={`${t('chat.files.download')}: ${file.file_name}`}
          title={t('chat.files.download')}
          onClick={() => downloadLibraryFile(file)}
        >
          <AppIcon name="download" size={14} />
        </button>
        <button
          type="button"
          className="qv-file-action qv-file-action--danger"
          aria-label={`${t('chat.files.delete')}: ${file.file_name}`}
          title={t('chat.files.delete')}
          onClick={() => onDelete(file)}
        >
          <AppIcon name="trash" size={14} />
        </button>
      </div>
      <p className="qv-file-name qv-truncate" title={file.file_name}>
        {file.file_name}
      </p>
      <p className="qv-file-meta">
        {formatFileSize(file.file_size)} · {formatListTime(file.created_at)}
      </p>
    </li>
  );
});

/**
 * Turns rows into a number of placeholders: the default of 3 rows gives 15, and 1 row gives 5.
 */
const TILES_IN_A_ROW = 5;

/**
 * Hidden from screen readers, as the empty boxes carry no information.
 */
export function FilesGridSkeleton({ rows = 3 }: { rows?: number }) {
  return (
    <ul className="qv-file-grid" aria-hidden>
      {Array.from({ length: rows * TILES_IN_A_ROW }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change
        <li key={index} className="qv-file-skeleton">
          <div className="qv-skeleton" />
          <div className="qv-skeleton" />
          <div className="qv-skeleton" />
        </li>
      ))}
    </ul>
  );
}
