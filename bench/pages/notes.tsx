/*
 * Shows the notes page with as many notes as the caller of `window.openNotes` asks for. Each call
 * signs in by writing to the user store, lets the notes store load, and then replaces its notes
 * with generated ones. The page is rendered last, when the list and the selected note are in
 * place.
 */
import { createRoot } from 'react-dom/client';
import { useUserStore } from '../../src/foundation/account/userStore';
import { newNote } from '../../src/notes/captureNote';
import { INBOX_FOLDER_ID } from '../../src/notes/noteRecords';
import { useNotesStore } from '../../src/notes/notesStore';
import { NotesPage } from '../../src/workspace/notes/NotesPage';
import '../../src/theme/global.css';

/**
 * 57 characters times 90, so 5,130 in each note.
 */
const NOTE = 'A line about **waiting times**, as a real note has them.\n'.repeat(90);

declare global {
  interface Window {
    /** Signs in to an account with `count` notes of 5,000 characters, and shows the first beside the list. */
    openNotes(count: number): Promise<void>;
  }
}

const root = createRoot(document.body.appendChild(document.createElement('div')));

window.openNotes = async (count) => {
  // The id contains the count, so each size has an account of its own.
  const account = { isHydrated: true, isAuthenticated: true, isGuest: false, currentUser: { id: `with ${count}` } };
  useUserStore.setState(account as Partial<ReturnType<typeof useUserStore.getState>>);
  const notes = useNotesStore.getState;
  await notes().hydrate();
  const written = Array.from({ length: count }, (_, index) => ({
    ...newNote(`Note ${index}`, INBOX_FOLDER_ID),
    body: NOTE,
  }));
  // Has to follow `hydrate`, so that the generated notes replace what was loaded and not the other
  // way round.
  useNotesStore.setState({ notes: written });
  await notes().retryPersistence();
  notes().setCollectionViewMode(null, 'list');
  notes().selectNote(written[0]?.id ?? '');
  // A new key makes React mount a fresh page when the count changes. With the same count, the
  // mounted page stays.
  root.render(<NotesPage key={count} />);
};
