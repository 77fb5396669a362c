import { currentAccountScope } from '../foundation/account/currentAccountScope';
import { provideNoteStorage } from '../render/message/noteStorage';
import { useNotesStore } from './notesStore';

/** By then the app has started. */
const TIDY_UP_DELAY_MS = 60_000;

/** Lets replies be saved as notes, and saves what was typed just before the window closes. */
export function startNotes(): void {
  const { captureMarkdownNote, flush, openNote } = useNotesStore.getState();
  provideNoteStorage({ captureMarkdownNote, openNote });
  window.addEventListener('pagehide', flush);
  // Otherwise the browser may drop the database when the disk is nearly full.
  void navigator.storage?.persist();
  setTimeout(tidyUp, TIDY_UP_DELAY_MS);
}

/** Loading the notes erases those that were deleted 30 days ago, even if the user never opens the notes again. */
function tidyUp(): void {
  if (currentAccountScope()) void useNotesStore.getState().hydrate();
}
