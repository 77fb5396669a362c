import { accountStorageKey } from '../foundation/account/accountStorage';
import { currentAccountScope } from '../foundation/account/currentAccountScope';
import { deleteNoteAttachments, getNotesAttachmentScope } from './noteAttachments';
import type { Note } from './noteRecords';
import { NotesRepository } from './notesRepository';
import type { GetNotes, NotesRuntime, SetNotes } from './notesState';

const NOTE_SAVE_DEBOUNCE_MS = 400;

/** Where the notes of the account that is signed in right now are kept. */
export function resolveNotesRuntime(): NotesRuntime | null {
  const scope = currentAccountScope();
  return scope && { scope: accountStorageKey('qv.notes.runtime', scope), repository: new NotesRepository(scope) };
}

/** The same, but only if these are the notes in memory. */
export function loadedNotesRuntime(get: GetNotes): NotesRuntime | null {
  const runtime = resolveNotesRuntime();
  return runtime?.scope === get().hydratedScope ? runtime : null;
}

export async function removeNoteWithAttachments(repository: NotesRepository, noteId: string): Promise<void> {
  const attachmentScope = getNotesAttachmentScope();
  await repository.remove(noteId);
  if (attachmentScope) await deleteNoteAttachments(attachmentScope, noteId);
}

interface PendingSave {
  timer: ReturnType<typeof setTimeout>;
  repository: NotesRepository;
  note: Note;
}

/** Writes changes after they stand in memory. A failure leaves them there, and the store says so. */
export function createNotePersistence(set: SetNotes, get: GetNotes) {
  const pending = new Map<string, PendingSave>();

  async function track(work: Promise<unknown>): Promise<boolean> {
    try {
      await work;
      return true;
    } catch (error) {
      console.error('[notes] local persistence unavailable', error);
      set({ persistenceError: true });
      return false;
    }
  }

  function write(work: (repository: NotesRepository) => Promise<unknown>): Promise<boolean> {
    const repository = loadedNotesRuntime(get)?.repository;
    return track(repository ? work(repository) : Promise.reject(new Error('Verified Notes storage is unavailable')));
  }

  function save(id: string): void {
    const entry = pending.get(id);
    if (!entry) return;
    clearTimeout(entry.timer);
    pending.delete(id);
    void track(entry.repository.upsert(entry.note));
  }

  return {
    track,
    write,
    /** The copy in memory holds every change, so it replaces a save that still waits. */
    writeNote(note: Note): void {
      clearTimeout(pending.get(note.id)?.timer);
      pending.delete(note.id);
      void write((repository) => repository.upsert(note));
    },
    /** For text that is being typed. It stays with the account for which it was typed. */
    scheduleNoteSave(note: Note): void {
      const earlier = pending.get(note.id);
      const repository = earlier?.repository ?? loadedNotesRuntime(get)?.repository;
      if (!repository) return void write(async () => {});
      clearTimeout(earlier?.timer);
      const timer = setTimeout(() => save(note.id), NOTE_SAVE_DEBOUNCE_MS);
      pending.set(note.id, { timer, repository, note });
    },
    cancelPendingNoteSave(noteId: string): void {
      clearTimeout(pending.get(noteId)?.timer);
      pending.delete(noteId);
    },
    flushPendingNoteSaves(): void {
      for (const id of [...pending.keys()]) save(id);
    },
  };
}

export type NotePersistence = ReturnType<typeof createNotePersistence>;
