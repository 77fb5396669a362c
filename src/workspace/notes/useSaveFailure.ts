import { useUnsavedChangesStore } from '../../mirror/unsavedChanges';
import { useNotesStore } from '../../notes/notesStore';

/**
 * Whether the notes pages have to report that notes aren't stored. Failed writes are already reported above every page.
 */
export function useSaveFailure(): boolean {
  const hasFailed = useNotesStore((state) => state.hydrated && state.persistenceError);
  const isSaidAlready = useUnsavedChangesStore((state) => state.hasUnsavedChanges);
  return hasFailed && !isSaidAlready;
}
