import { useUnsavedChangesStore } from '../../mirror/unsavedChanges';
import { useNotesStore } from '../../notes/notesStore';

/** Whether the page itself has to say that notes aren't stored. What the disk refuses is said over every page already. */
export function useSaveFailure(): boolean {
  const hasFailed = useNotesStore((state) => state.hydrated && state.persistenceError);
  const isSaidAlready = useUnsavedChangesStore((state) => state.hasUnsavedChanges);
  return hasFailed && !isSaidAlready;
}
