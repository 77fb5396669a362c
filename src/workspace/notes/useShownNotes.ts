import { useMemo } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { notesInCollection } from '../../notes/noteCollections';
import { INBOX_FOLDER_ID, type Note, type NoteFolder } from '../../notes/noteRecords';
import { useNotesStore } from '../../notes/notesStore';

/** Returns the notes of the selected collection, in its order. In a folder, a search finds the notes of all folders. */
export function useShownNotes(): Note[] {
  const notes = useNotesStore((state) => state.notes);
  const folders = useNotesStore((state) => state.folders);
  const collection = useNotesStore((state) => state.selectedCollection);
  const allSortMode = useNotesStore((state) => state.allSortMode);
  const searchQuery = useNotesStore((state) => state.searchQuery);
  return useMemo(() => {
    const wanted = searchQuery.trim().toLocaleLowerCase();
    // Skips the search if possible: this runs for every typed letter, and the notes may contain millions of characters.
    if (!wanted) return notesInCollection(notes, collection, folders, allSortMode);
    const folder = collection.kind === 'folder' && folders.find(({ id }) => id === collection.folderId);
    const searched = folder
      ? notesInCollection(notes, { kind: 'all' }, folders, folder.sortMode)
      : notesInCollection(notes, collection, folders, allSortMode);
    return searched.filter(({ title, body }) => `${title}\0${body}`.toLocaleLowerCase().includes(wanted));
  }, [notes, collection, folders, allSortMode, searchQuery]);
}

/** Returns the selected collection's title and how it is shown. */
export function useShownCollection() {
  const { t } = useLocale();
  const folders = useNotesStore((state) => state.folders);
  const collection = useNotesStore((state) => state.selectedCollection);
  const allViewMode = useNotesStore((state) => state.allViewMode);
  const allSortMode = useNotesStore((state) => state.allSortMode);
  const folder = collection.kind === 'folder' ? folders.find(({ id }) => id === collection.folderId) : undefined;
  const isSearching = useNotesStore((state) => state.searchQuery.trim() !== '');
  const showsAllFolders = collection.kind === 'all' || (folder !== undefined && isSearching);
  const title = showsAllFolders
    ? t('notes.all_notes')
    : folder
      ? folderLabel(folder, t('notes.inbox'))
      : t('notes.recently_deleted');
  return {
    title,
    showsAllFolders,
    folderId: folder?.id ?? null,
    isDeleted: collection.kind === 'recently-deleted',
    viewMode: folder?.viewMode ?? (collection.kind === 'all' ? allViewMode : 'grid'),
    sortMode: folder?.sortMode ?? allSortMode,
  };
}

/** Returns the folder's name. The name of the inbox is translated. */
export const folderLabel = ({ id, name }: NoteFolder, inbox: string) => (id === INBOX_FOLDER_ID ? inbox : name);
