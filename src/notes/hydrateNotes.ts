import { createRequestGuard } from '../foundation/account/createRequestGuard';
import { cloudNow } from '../foundation/api/cloudClock';
import { nowIso } from '../foundation/ids';
import { earlyNotes } from './earlyNotes';
import { isNotePurgeable, shownNotes, sortNotes } from './noteCollections';
import { type NotePersistence, removeNoteWithAttachments, resolveNotesRuntime } from './notePersistence';
import { type NotesContent, newInbox } from './noteRecords';
import { NotesOutOfReachError } from './notesRepository';
import { ALL_NOTES_COLLECTION, type GetNotes, LIST_SHOWN, type NotesRuntime, type SetNotes } from './notesState';

/**
 * Returns `hydrate`, which loads the notes of the signed-in account. Single flight: concurrent calls share one load.
 */
export function createNotesHydration(set: SetNotes, get: GetNotes, persistence: NotePersistence) {
  const requests = createRequestGuard();
  let inFlight: { scope: string; promise: Promise<void> } | null = null;

  async function load(runtime: NotesRuntime): Promise<void> {
    const { scope, repository } = runtime;
    const isCurrent = requests.begin();
    let left: NotesContent | undefined;
    try {
      await repository.load();
      left = await earlyNotes.read(scope).catch(() => undefined);
    } catch (error) {
      console.error('[notes] local hydration unavailable', error);
      if (error instanceof NotesOutOfReachError) return isCurrent() ? persistence.setOutOfReach() : undefined;
    }
    if (!isCurrent()) return;
    const early = get().notes.filter(({ id }) => persistence.isEarly(id));
    persistence.setLoaded(runtime, left);
    const content = repository.loadedContent ?? { ...emptyNotes(), notes: early };
    const now = cloudNow();
    const notes = content.notes.filter((note) => !isNotePurgeable(note, now));
    show({ folders: content.folders, notes }, scope, repository.loadedContent === null);
    for (const note of content.notes) {
      if (isNotePurgeable(note, now)) void persistence.track(removeNoteWithAttachments(repository, note.id));
    }
  }

  function show({ folders, notes }: NotesContent, hydratedScope: string | null, persistenceError: boolean): void {
    set((state) => {
      const { selectedCollection, allViewMode } = state;
      const folder =
        selectedCollection.kind === 'folder' && folders.find(({ id }) => id === selectedCollection.folderId);
      const collection = selectedCollection.kind === 'folder' && !folder ? ALL_NOTES_COLLECTION : selectedCollection;
      const viewModeWithoutFolder = collection.kind === 'all' ? allViewMode : 'grid';
      const viewMode = folder ? folder.viewMode : viewModeWithoutFolder;
      const loaded = { folders, notes: sortNotes(notes, 'updated-desc'), selectedCollection: collection };
      const shown = shownNotes({ ...state, ...loaded });
      const isShown = shown.some(({ id }) => id === state.selectedId);
      // In list view, a note is always shown beside the list.
      const firstId = (viewMode === 'list' && shown[0]?.id) || null;
      const selectedId = isShown ? state.selectedId : firstId;
      return {
        ...LIST_SHOWN,
        ...loaded,
        selectedId,
        openedNoteId: state.openedNoteId === selectedId ? selectedId : null,
        hydrated: true,
        hydratedScope,
        persistenceError,
      };
    });
  }

  return async function hydrate(): Promise<void> {
    const runtime = resolveNotesRuntime();
    const { hydrated, hydratedScope } = get();
    if (hydrated && hydratedScope === (runtime?.scope ?? null)) return;
    if (runtime && inFlight?.scope === runtime.scope) return inFlight.promise;
    persistence.flushPendingNoteSaves();
    if (!runtime) {
      requests.forget();
      persistence.setLoaded(null);
      set({ selectedCollection: ALL_NOTES_COLLECTION, selectedId: null, openedNoteId: null });
      return show(emptyNotes(), null, true);
    }
    const loading = { scope: runtime.scope, promise: load(runtime) };
    inFlight = loading;
    await loading.promise;
    if (inFlight === loading) inFlight = null;
  };
}

const emptyNotes = (): NotesContent => ({ folders: [newInbox(nowIso())], notes: [] });
