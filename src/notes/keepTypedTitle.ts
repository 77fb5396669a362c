import { liveTitles } from './noteCollections';
import type { Note } from './noteRecords';
import type { RenameResult } from './notesState';
import { useNotesStore } from './notesStore';
import { mendNoteTitle, uniqueNoteTitle } from './noteTitleRules';

/**
 * Renames a note to what somebody has typed. Where that isn't possible, it gets the nearest title that is: with a number
 * behind one that is taken, and without the characters that aren't allowed.
 */
export function keepTypedTitle({ id, folderId }: Note, typed: string): RenameResult {
  const { notes, renameNote } = useNotesStore.getState();
  const result = renameNote(id, typed);
  const nearest = mendNoteTitle(typed);
  if ((result === 'duplicate' || result === 'invalid') && nearest) {
    const others = notes.filter((note) => note.id !== id);
    renameNote(id, uniqueNoteTitle(nearest, liveTitles(others, folderId)));
  }
  return result;
}
