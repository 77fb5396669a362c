import { memo } from 'react';
import type { LibraryFile } from '../../foundation/api/filesApi';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { formatFileSize } from '../../library/formatFileSize';
import { formatListTime } from '../pages/formatListTime';
import { FileThumbnail } from './FileThumbnail';
import type { FileActions } from './filesView';
import { GeneratedMark } from './GeneratedMark';
import { downloadLibraryFile } from './openLibraryFile';

export function FileListTable({ files, ...actions }: FileActions & { files: readonly LibraryFile[] }) {
  const { t } = useLocale();
  return (
    <div className="qv-file-list">
      <div className="qv-file-list-head" aria-hidden>
        <span />
        <span>{t('chat.files.col_name')}</span>
        <span className="qv-file-time">{t('chat.files.col_modified')}</span>
        <span className="qv-file-size">{t('chat.files.col_size')}</span>
      </div>
      {files.map((file) => (
        <FileListRow key={file.id} file={file} {...actions} />
      ))}
    </div>
  );
}

const FileListRow = memo(function FileListRow({ file, onOpen, onDelete }: FileActions & { file: LibraryFile }) {
  const { t } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  const run = (action: (file: LibraryFile) => void) => () => {
    close();
    action(file);
  };
  return (
    <div className={anchor ? 'qv-file-row is-open' : 'qv-file-row'}>
      <span className="qv-file-thumb">
        <FileThumbnail file={file} />
      </span>
      <span className="qv-file-row-name">
        <span className="qv-truncate">{file.file_name}</span>
        {file.origin === 'generated' && <GeneratedMark size={13} />}
      </span>
      <span className="qv-file-time">{formatListTime(file.created_at)}</span>
      <span className="qv-file-size">{formatFileSize(file.file_size)}</span>
      <button type="button" className="qv-file-open" aria-label={file.file_name} onClick={() => onOpen(file)} />
      <TooltipIconButton
        label={t('chat.action.more')}
        aria-label={`${t('chat.action.more')}: ${file.file_name}`}
        icon="more"
        {...menuButton}
      />
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" onClose={close}>
          <PopoverMenuItem icon="download" label={t('chat.files.download')} onClick={run(downloadLibraryFile)} />
          <PopoverMenuItem icon="trash" danger label={t('chat.files.delete')} onClick={run(onDelete)} />
        </PopoverMenu>
      )}
    </div>
  );
});

const NAME_WIDTHS = [70, 52, 80, 44, 66, 58, 74, 48];

export function FilesListSkeleton({ rows = 8 }: { rows?: number }) {
  return (
    <div className="qv-file-list" aria-hidden>
      {Array.from({ length: rows }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they never change
        <div key={index} className="qv-file-row">
          <span className="qv-file-thumb qv-skeleton" />
          <span className="qv-skeleton" style={{ width: `${NAME_WIDTHS[index % NAME_WIDTHS.length]}%` }} />
        </div>
      ))}
    </div>
  );
}
