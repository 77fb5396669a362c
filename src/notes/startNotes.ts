import { provideNoteStorage } from '../render/message/noteStorage';
import { useNotesStore } from './notesStore';

/** Lets replies be saved as notes, and saves what was typed just before the window closes. */
export function startNotes(): void {
  const { captureMarkdownNote, flush, openNote } = useNotesStore.getState();
  provideNoteStorage({ captureMarkdownNote, openNote });
  window.addEventListener('pagehide', flush);
  // Otherwise the browser may drop the database when the disk is nearly full.
  void navigator.storage?.persist();
}
