/*
 * Shows the file library as a grid or a list and handles opening, uploading, downloading and
 * deleting. The first page is loaded on mount, and a sentinel below the files asks for the next
 * one when the user scrolls near it. Files, cursor and loading flags come from the shared library
 * store. The chosen view, the image in the lightbox and the file waiting for a delete confirmation
 * are local state. The header and the empty state both start an upload by clicking the same hidden
 * file input.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { LibraryFile } from '../../foundation/api/filesApi';
import { readDeviceStorage, writeDeviceStorage } from '../../foundation/device/deviceStorage';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { FileInput } from '../../kit/FileInput';
import { EmptyState } from '../../kit/lists/EmptyState';
import { useScrollingClass } from '../../kit/lists/useScrollingClass';
import { useFileLibraryStore } from '../../library/fileLibraryStore';
import { ImageLightbox } from '../../render/message/attachments/ImageLightbox';
import { ScrollSentinel } from '../pages/ScrollSentinel';
import { DeleteFileDialog } from './DeleteFileDialog';
import { FileListTable, FilesListSkeleton } from './FileListTable';
import { FilesHeader } from './FilesHeader';
import { FilesGridSkeleton, FileTileGrid } from './FileTileGrid';
import type { FileActions, FilesView } from './filesView';
import { downloadLibraryFile, isImageFile, openLibraryFile } from './openLibraryFile';
import '../pages/page.css';
import './FilesPage.css';

/**
 * The view is kept on the device under this key, so it is still set at the next visit.
 */
const FILES_VIEW_KEY = 'quorvanel:files-view';
/**
 * Passed to the sentinel as its distance, so that loading can start before the end is reached.
 */
const FILES_SCROLL_AHEAD = '320px';

/** All files that were sent or created in chats. */
export function FilesPage() {
  const { t } = useLocale();
  // The function is passed without calling it, so the storage is read only for the first render.
  const [view, setView] = useState(readFilesView);
  const [shown, setShown] = useState<LibraryFile | null>(null);
  const [deleting, setDeleting] = useState<LibraryFile | null>(null);
  const picker = useRef<HTMLInputElement>(null);
  const scrollArea = useScrollingClass();
  const { loadFirst, loadMore, deleteFile } = useFileLibraryStore.getState();
  // Null unless the store is ready, which removes the sentinel. No next page is requested while
  // the first one is loading or has failed.
  const nextCursor = useFileLibraryStore((state) => (state.status === 'ready' ? state.nextCursor : null));
  const isLoadingMore = useFileLibraryStore((state) => state.loadingMore);
  useEffect(() => void loadFirst(), [loadFirst]);

  // Only failures are reported here. If a.txt and b.txt fail, one message names "a.txt, b.txt".
  async function upload(files: readonly File[]) {
    const { failed } = await useFileLibraryStore.getState().uploadFiles(files);
    // A single toast for all files, because each toast replaces the one before.
    const name = failed.map((file) => file.name).join(', ');
    // The browser reports an empty name for a file that it can no longer find.
    const message = name ? t('notebook.toast.upload_failed', { name }) : t('project.files.upload_failed');
    if (failed.length > 0) showToast(message, 'error');
  }
  // Keeps its identity between renders, which the memoized tiles depend on. Images are shown in
  // the lightbox on this page, and other files are handed to openLibraryFile.
  const open = useCallback((file: LibraryFile) => {
    if (isImageFile(file)) setShown(file);
    else openLibraryFile(file);
  }, []);

  return (
    <div ref={scrollArea} className="qv-page qv-files-page scrollbar-autohide">
      <FilesHeader
        view={view}
        onView={(next) => {
          // The state changes the page now, the storage only affects the next time it is opened.
          setView(next);
          writeDeviceStorage(FILES_VIEW_KEY, next);
        }}
        onUpload={() => picker.current?.click()}
      />
      <FileInput ref={picker} multiple onChoose={upload} />
      <Files view={view} actions={{ onOpen: open, onDelete: setDeleting }} onUpload={() => picker.current?.click()} />
      {/* Stays in place while more files are loading. After a failure, the user has to scroll back to it to try again.
          Otherwise, it would send requests forever. */}
      {nextCursor && <ScrollSentinel key={`${view}:${nextCursor}`} ahead={FILES_SCROLL_AHEAD} onNear={loadMore} />}
      {isLoadingMore && (view === 'grid' ? <FilesGridSkeleton rows={1} /> : <FilesListSkeleton rows={3} />)}
      {shown && (
        <ImageLightbox
          url={shown.url}
          fileName={shown.file_name}
          onClose={() => setShown(null)}
          onDownload={() => downloadLibraryFile(shown)}
        />
      )}
      {deleting && (
        <DeleteFileDialog
          file={deleting}
          onClose={() => setDeleting(null)}
          onDelete={async () => {
            // Closes the dialog before the request is done. The file is still available below,
            // because this closure keeps the value it was rendered with.
            setDeleting(null);
            if (!(await deleteFile(deleting.s3_key))) showToast(t('notebook.toast.delete_failed'), 'error');
          }}
        />
      )}
    </div>
  );
}

/**
 * Chooses between the files, an error, placeholders and two kinds of empty state. The order of the
 * checks matters, as each one relies on those before it.
 */
function Files({ view, actions, onUpload }: { view: FilesView; actions: FileActions; onUpload: () => void }) {
  const { t } = useLocale();
  const items = useFileLibraryStore((state) => state.items);
  const status = useFileLibraryStore((state) => state.status);
  // A query of spaces doesn't count as a filter, matching the header, which trims the text before
  // storing it.
  const isFiltered = useFileLibraryStore(
    ({ filter }) => filter.kind !== 'all' || filter.origin !== 'all' || filter.query.trim() !== '',
  );
  // Checked before the status, so files that are already loaded stay visible even while the status
  // is loading or an error.
  if (items.length > 0) {
    return view === 'grid' ? <FileTileGrid files={items} {...actions} /> : <FileListTable files={items} {...actions} />;
  }
  if (status === 'error') {
    return (
      <EmptyState icon="warning" title={t('chat.files.error')}>
        <Button icon="refresh" onClick={() => useFileLibraryStore.getState().loadFirst()}>
          {t('chat.files.retry')}
        </Button>
      </EmptyState>
    );
  }
  // From here on the list is known to be empty. Without this check, the empty state would flash
  // before the first reply.
  if (status !== 'ready') return view === 'grid' ? <FilesGridSkeleton /> : <FilesListSkeleton />;
  // An empty result under a filter doesn't mean an empty library, so no upload is suggested.
  if (isFiltered) return <EmptyState icon="search" title={t('chat.files.search_empty')} />;
  return (
    <EmptyState icon="file" title={t('chat.files.empty')} subtitle={t('chat.files.empty_subtitle')}>
      <Button icon="upload" onClick={onUpload}>
        {t('chat.files.upload_files')}
      </Button>
    </EmptyState>
  );
}

/**
 * Anything but 'list', including a missing or unknown value, falls back to the grid.
 */
function readFilesView(): FilesView {
  return readDeviceStorage(FILES_VIEW_KEY) === 'list' ? 'list' : 'grid';
}
