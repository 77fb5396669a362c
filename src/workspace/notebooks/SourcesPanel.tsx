import { useEffect, useRef, useState } from 'react';
import { attachmentKind } from '../../../common/attachmentKind';
import type { NotebookSource } from '../../foundation/api/notebooksApi';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { acceptFileDrops } from '../../kit/acceptFileDrops';
import { FileInput } from '../../kit/FileInput';
import { AppIcon } from '../../kit/icons/AppIcon';
import { getFileTypeInfo } from '../../kit/icons/fileTypes';
import { EmptyState } from '../../kit/lists/EmptyState';
import { LoadFailure } from '../../kit/lists/LoadFailure';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { formatFileSize } from '../../library/formatFileSize';
import { useNotebookStore } from '../../library/notebookStore';
import { FileBadge } from '../files/FileBadge';
import { fetchLibraryFileAsFile } from '../files/fetchLibraryFileAsFile';
import { LibraryFilePickerModal } from '../files/LibraryFilePickerModal';
import { PasteTextDialog } from './PasteTextDialog';

const SHOWN_WHEN_NARROW = 3;

export function SourcesPanel() {
  const { t } = useLocale();
  const sources = useNotebookStore((state) => state.sources);
  const uploading = useNotebookStore((state) => state.uploading);
  const isLoaded = useNotebookStore((state) => state.sourcesStatus === 'ready');
  const hasFailed = useNotebookStore((state) => [state.sourcesStatus, state.conversationsStatus].includes('error'));
  const [isExpanded, setIsExpanded] = useState(false);
  const hidden = sources.length + uploading.length - SHOWN_WHEN_NARROW;
  const panel = useRef<HTMLElement>(null);
  const [isDragOver, setIsDragOver] = useState(false);
  useEffect(() => {
    const onDrop = (files: File[]) => void useNotebookStore.getState().uploadSources(files);
    return panel.current ? acceptFileDrops(panel.current, { onDrop, onDragOverChange: setIsDragOver }) : undefined;
  }, []);
  return (
    <aside
      ref={panel}
      className={['qv-sources', isExpanded && 'is-expanded', isDragOver && 'is-drag-over'].filter(Boolean).join(' ')}
      aria-label={t('notebook.sources.title')}
    >
      <div className="qv-sources-head">
        <h2 className="qv-section-title">{t('notebook.sources.title')}</h2>
        <span>{sources.length > 0 && sources.length}</span>
        <AddSourceButton />
      </div>
      {uploading.map((name, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a name may occur twice
        <div key={`${name}:${index}`} className="qv-source">
          <span className="qv-source-busy">
            <AppIcon name="loading" size={15} className="qv-spin" />
          </span>
          <span className="qv-source-text">
            <span className="qv-truncate">{name}</span>
            <small className="shimmer">{t('notebook.sources.processing')}</small>
          </span>
        </div>
      ))}
      {sources.map((source) => (
        <SourceRow key={source.id} source={source} />
      ))}
      {hasFailed && <LoadFailure onRetry={useNotebookStore.getState().refreshDetail} />}
      {isLoaded && sources.length + uploading.length === 0 && (
        <EmptyState icon="book" title={t('notebook.sources.empty_canvas')} subtitle={t('notebook.sources.desc')} />
      )}
      {hidden > 0 && (
        <button type="button" className="qv-sources-more" onClick={() => setIsExpanded(true)}>
          {t('notebook.context.more', { count: hidden })}
        </button>
      )}
    </aside>
  );
}

function SourceRow({ source }: { source: NotebookSource }) {
  const { t } = useLocale();
  const { id, file_name: name, mime_type: mimeType = '', file_size: size = 0, char_count: charCount } = source;
  const { label } = getFileTypeInfo(name, mimeType);
  const isImage = attachmentKind(mimeType) === 'image';
  const note = isImage ? t('notebook.sources.image_note') : charCount === 0 ? t('notebook.sources.no_text') : null;
  return (
    <div className="qv-source">
      <span className="qv-source-badge">
        <FileBadge fileName={name} mimeType={mimeType} />
      </span>
      <span className="qv-source-text">
        <span className="qv-truncate" title={name}>
          {name}
        </span>
        <small>{note ?? `${label} · ${formatFileSize(size)}`}</small>
      </span>
      <TooltipIconButton
        label={t('common.delete')}
        aria-label={`${t('common.delete')}: ${name}`}
        icon="trash"
        iconSize={15}
        onClick={() => useNotebookStore.getState().deleteSource(id)}
      />
    </div>
  );
}

function AddSourceButton() {
  const { t } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  const [dialog, setDialog] = useState<'paste' | 'library' | null>(null);
  const picker = useRef<HTMLInputElement>(null);
  const { uploadSources } = useNotebookStore.getState();
  const choose = (action: () => void) => () => {
    close();
    action();
  };
  return (
    <>
      <TooltipIconButton label={t('notebook.sources.action_upload')} icon="plus" {...menuButton} />
      <FileInput ref={picker} multiple onChoose={uploadSources} />
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" onClose={close}>
          <PopoverMenuItem
            icon="upload"
            label={t('notebook.sources.action_upload')}
            onClick={choose(() => picker.current?.click())}
          />
          <PopoverMenuItem
            icon="text"
            label={t('notebook.sources.action_paste')}
            onClick={choose(() => setDialog('paste'))}
          />
          <PopoverMenuItem
            icon="files"
            label={t('notebook.sources.action_library')}
            onClick={choose(() => setDialog('library'))}
          />
        </PopoverMenu>
      )}
      {dialog === 'paste' && (
        <PasteTextDialog
          onClose={() => setDialog(null)}
          onAdd={(text) =>
            uploadSources([new File([text], `${t('notebook.sources.pasted_name')}.txt`, { type: 'text/plain' })])
          }
        />
      )}
      {dialog === 'library' && (
        <LibraryFilePickerModal
          onClose={() => setDialog(null)}
          title={t('notebook.sources.action_library')}
          confirmLabel={t('notebook.sources.paste_add')}
          onPick={async (chosen) => {
            // Another notebook may be open by the time the files are downloaded.
            const { activeNotebookId } = useNotebookStore.getState();
            const files = await Promise.allSettled(chosen.map(fetchLibraryFileAsFile));
            const read = files.flatMap((result) => (result.status === 'fulfilled' ? result.value : []));
            if (read.length < chosen.length) showToast(t('notebook.sources.library_fetch_failed'), 'error');
            await uploadSources(read, activeNotebookId);
          }}
        />
      )}
    </>
  );
}
