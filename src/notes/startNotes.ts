import { provideNoteStorage } from '../render/message/noteStorage';
import { useNotesStore } from './notesStore';

/** Lets replies be kept as notes, and keeps what was typed just before the window closes. */
export function startNotes(): void {
  const { captureMarkdownNote, flush, openNote } = useNotesStore.getState();
  provideNoteStorage({ captureMarkdownNote, openNote });
  window.addEventListener('pagehide', flush);
}
