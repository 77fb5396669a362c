import { useEffect } from 'react';
import { useNotesStore } from '../../notes/notesStore';
import { useShellShortcuts } from '../../shortcuts/useShellShortcuts';
import { FoldersPane } from './FoldersPane';
import { NoteEditor } from './NoteEditor';
import { NotesListPane } from './NotesListPane';
import { useShownCollection } from './useShownNotes';
import '../pages/page.css';
import './NotesPage.css';

/** Folders, the notes of one of them, and the open note. */
export function NotesPage() {
  const { viewMode } = useShownCollection();
  const openId = useNotesStore((state) => (viewMode === 'list' ? state.selectedId : state.openedNoteId));
  const note = useNotesStore((state) => state.notes.find(({ id, deletedAt }) => id === openId && !deletedAt));
  useEffect(() => void useNotesStore.getState().hydrate(), []);
  // Notes are saved automatically, but people press Ctrl+S out of habit.
  useShellShortcuts([[{ mod: true, key: 's' }, useNotesStore.getState().flush]]);
  const newId = useNotesStore((state) => state.pendingNewNoteOpenId);
  useEffect(() => {
    if (newId) useNotesStore.getState().openNote(newId, true);
  }, [newId]);
  return (
    <div className="qv-notes">
      <div className="qv-notes-body" data-view={viewMode} data-note-open={note ? '' : undefined}>
        <FoldersPane />
        {(viewMode === 'list' || !note) && <NotesListPane />}
        {note ? (
          <NoteEditor key={note.id} note={note} />
        ) : (
          viewMode === 'list' && <section className="qv-notes-pane qv-note-editor" />
        )}
      </div>
    </div>
  );
}
