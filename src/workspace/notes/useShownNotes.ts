import { useMemo } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { notesInCollection } from '../../notes/noteCollections';
import { INBOX_FOLDER_ID, type Note, type NoteFolder } from '../../notes/noteRecords';
import { useNotesStore } from '../../notes/notesStore';

/** The notes of the selected collection that the search finds, in their order. */
export function useShownNotes(): Note[] {
  const notes = useNotesStore((state) => state.notes);
  const folders = useNotesStore((state) => state.folders);
  const collection = useNotesStore((state) => state.selectedCollection);
  const allSortMode = useNotesStore((state) => state.allSortMode);
  const searchQuery = useNotesStore((state) => state.searchQuery);
  return useMemo(() => {
    const wanted = searchQuery.trim().toLocaleLowerCase();
    const listed = notesInCollection(notes, collection, folders, allSortMode);
    // This runs at every typed letter, and all notes together may be millions of characters.
    if (!wanted) return listed;
    return listed.filter(({ title, body }) => `${title}\0${body}`.toLocaleLowerCase().includes(wanted));
  }, [notes, collection, folders, allSortMode, searchQuery]);
}

/** What the selected collection is called, and how it is shown. */
export function useShownCollection() {
  const { t } = useLocale();
  const folders = useNotesStore((state) => state.folders);
  const collection = useNotesStore((state) => state.selectedCollection);
  const allViewMode = useNotesStore((state) => state.allViewMode);
  const allSortMode = useNotesStore((state) => state.allSortMode);
  const folder = collection.kind === 'folder' ? folders.find(({ id }) => id === collection.folderId) : undefined;
  const title = folder
    ? folderLabel(folder, t('notes.inbox'))
    : collection.kind === 'all'
      ? t('notes.all_notes')
      : t('notes.recently_deleted');
  return {
    title,
    folderId: folder?.id ?? null,
    isDeleted: collection.kind === 'recently-deleted',
    viewMode: folder?.viewMode ?? (collection.kind === 'all' ? allViewMode : 'grid'),
    sortMode: folder?.sortMode ?? allSortMode,
  };
}

/** The inbox has its name in the language of the reader. */
export const folderLabel = ({ id, name }: NoteFolder, inbox: string) => (id === INBOX_FOLDER_ID ? inbox : name);
