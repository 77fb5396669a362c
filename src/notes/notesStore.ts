/*
 * Assembles one zustand store from plain starting values and from actions that separate factories
 * build around the same `set` and `get`. Hydration, capture, folder and note actions also share
 * one persistence object.
 */
import { create } from 'zustand';
import { createNoteCapture } from './captureNote';
import { folderActions } from './folderActions';
import { createNotesHydration } from './hydrateNotes';
import { noteActions } from './noteActions';
import { createNotePersistence } from './notePersistence';
import { ALL_NOTES_COLLECTION, LIST_SHOWN, type NotesStore } from './notesState';

/** The account's notes, which are stored only on this machine. */
export const useNotesStore = create<NotesStore>()((set, get) => {
  // Created first, because the factories below take it as an argument.
  const persistence = createNotePersistence(set, get);
  // A later key replaces an earlier one of the same name, so the spread actions at the end win
  // over everything above them.
  return {
    ...LIST_SHOWN,
    notes: [],
    folders: [],
    selectedCollection: ALL_NOTES_COLLECTION,
    allViewMode: 'grid',
    allSortMode: 'updated-desc',
    selectedId: null,
    openedNoteId: null,
    searchQuery: '',
    hydrated: false,
    hydratedScope: null,
    persistenceError: false,

    hydrate: createNotesHydration(set, get, persistence),
    flush: persistence.flushPendingNoteSaves,
    retryPersistence: persistence.replaceStoredNotes,
    captureMarkdownNote: createNoteCapture(set, get, persistence),
    ...folderActions(set, get, persistence),
    ...noteActions(set, get, persistence),
  };
});
