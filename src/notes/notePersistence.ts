import { accountStorageKey } from '../foundation/account/accountStorage';
import { currentAccountScope } from '../foundation/account/currentAccountScope';
import { createRandomId } from '../foundation/ids';
import { joinUnsavedChanges } from '../mirror/unsavedChanges';
import { earlyNotes } from './earlyNotes';
import { deleteNoteAttachments, getNotesAttachmentScope } from './noteAttachments';
import type { Note } from './noteRecords';
import { NotesRepository } from './notesRepository';
import type { GetNotes, NotesRuntime, SetNotes } from './notesState';

const NOTE_SAVE_DEBOUNCE_MS = 400;
/** Whoever types without a pause loses no more than this. */
const LONGEST_WAIT_MS = 1_000;

/** Where the notes of the account that is signed in right now are kept. They still have to be loaded. */
export function resolveNotesRuntime(): NotesRuntime | null {
  const scope = currentAccountScope();
  return scope && { scope: scopeIdentity(scope), repository: new NotesRepository(scope) };
}

const scopeIdentity = (scope: NonNullable<ReturnType<typeof currentAccountScope>>) =>
  accountStorageKey('qv.notes.runtime', scope);

export async function removeNoteWithAttachments(repository: NotesRepository, noteId: string): Promise<void> {
  const attachmentScope = getNotesAttachmentScope();
  await repository.remove(noteId);
  if (attachmentScope) await deleteNoteAttachments(attachmentScope, noteId);
}

interface PendingSave {
  timer: ReturnType<typeof setTimeout>;
  since: number;
  repository: NotesRepository;
  note: Note;
}

/** Writes changes after they stand in memory. A failure leaves them there, the store says so, and they are written again. */
export function createNotePersistence(set: SetNotes, get: GetNotes) {
  const pending = new Map<string, PendingSave>();
  const running = new Set<Promise<unknown>>();
  /** What an account has written before its notes were there, in its order; of each note, the latest. */
  const early = new Map<string, { scope: string; work: (repository: NotesRepository) => Promise<unknown> }>();
  let loaded: NotesRuntime | null = null;
  let hasUnsavedNotes = false;

  /** Only if these are the notes in memory, and those of whoever is signed in. */
  function loadedRuntime(): NotesRuntime | null {
    const scope = currentAccountScope();
    const isCurrent = loaded && scope && scopeIdentity(scope) === loaded.scope && get().hydratedScope === loaded.scope;
    return isCurrent ? loaded : null;
  }

  async function track(work: Promise<unknown>): Promise<boolean> {
    running.add(work);
    try {
      await work;
      return true;
    } catch (error) {
      console.error('[notes] local persistence unavailable', error);
      set({ persistenceError: true });
      // What can't be read is written over only when the user asks for it.
      hasUnsavedNotes = Boolean(loadedRuntime()?.repository.loadedContent);
      return false;
    } finally {
      running.delete(work);
      reportEnd();
    }
  }

  function write(work: (repository: NotesRepository) => Promise<unknown>, note?: Note): Promise<boolean> {
    const account = currentAccountScope();
    if (account && !get().hydrated) {
      const id = note?.id ?? createRandomId();
      const scope = scopeIdentity(account);
      early.delete(id);
      early.set(id, { scope, work });
      if (note) earlyNotes.keep(scope, note).catch(reportEarlyFailure);
      return Promise.resolve(true);
    }
    const repository = loadedRuntime()?.repository;
    return track(repository ? work(repository) : Promise.reject(new Error('Verified Notes storage is unavailable')));
  }

  /** What the last run had no time to write comes first: nothing of it replaces a later text. */
  async function writeEarly({ scope, repository }: NotesRuntime, left: readonly Note[]): Promise<void> {
    const stored = new Map(repository.loadedContent?.notes.map((note) => [note.id, note.updatedAt]));
    const isWanted = ({ id, updatedAt }: Note) => !early.has(id) && updatedAt > (stored.get(id) ?? '');
    const writes = left.filter(isWanted).map((note) => track(repository.upsert(note)));
    for (const entry of early.values()) if (entry.scope === scope) writes.push(track(entry.work(repository)));
    early.clear();
    const results = await Promise.all(writes);
    if (left.length + writes.length > 0 && results.every(Boolean)) await earlyNotes.forget(scope);
  }

  async function settle(work: (repository: NotesRepository) => Promise<unknown>): Promise<void> {
    if (!(await write(work))) return;
    hasUnsavedNotes = false;
    set({ persistenceError: false });
    reportEnd();
  }

  function save(id: string): void {
    const entry = pending.get(id);
    if (!entry) return;
    clearTimeout(entry.timer);
    pending.delete(id);
    void track(entry.repository.upsert(entry.note));
  }

  function flushPendingNoteSaves(): void {
    for (const id of [...pending.keys()]) save(id);
  }

  const reportEnd = joinUnsavedChanges({
    hasFailed: () => hasUnsavedNotes,
    retry() {
      if (hasUnsavedNotes) void settle((repository) => repository.writeAgain());
    },
    async writeNow() {
      flushPendingNoteSaves();
      await Promise.allSettled(running);
    },
  });

  return {
    loadedRuntime,
    track,
    write,
    flushPendingNoteSaves,
    /**
     * From now on the notes in memory are those of this account, with what was written while they were loading, and what
     * is left of an earlier run that ended meanwhile.
     */
    setLoaded(runtime: NotesRuntime | null, left: readonly Note[] = []): void {
      loaded = runtime;
      hasUnsavedNotes = false;
      if (runtime) writeEarly(runtime, left).catch(reportEarlyFailure);
      early.clear();
      reportEnd();
    },
    isEarly: (noteId: string) => early.has(noteId),
    /** Writes everything in memory, also over notes that can't be read. */
    async replaceStoredNotes(): Promise<void> {
      const { folders, notes } = get();
      await settle((repository) => repository.replace({ folders, notes }));
    },
    /** The copy in memory holds every change, so it replaces a save that still waits. */
    writeNote(note: Note): void {
      clearTimeout(pending.get(note.id)?.timer);
      pending.delete(note.id);
      void write((repository) => repository.upsert(note), note);
    },
    /** Debounced, with a longest wait: for text that is being typed. It stays with the account for which it was typed. */
    scheduleNoteSave(note: Note): void {
      const earlier = pending.get(note.id);
      const repository = earlier?.repository ?? loadedRuntime()?.repository;
      if (!repository) return void write((later) => later.upsert(note), note);
      clearTimeout(earlier?.timer);
      const since = earlier?.since ?? Date.now();
      const waitMs = Math.max(0, Math.min(NOTE_SAVE_DEBOUNCE_MS, since + LONGEST_WAIT_MS - Date.now()));
      pending.set(note.id, { timer: setTimeout(() => save(note.id), waitMs), since, repository, note });
    },
    cancelPendingNoteSave(noteId: string): void {
      clearTimeout(pending.get(noteId)?.timer);
      pending.delete(noteId);
    },
  };
}

/** They stand in memory, and are written from there. */
const reportEarlyFailure = (error: unknown) => console.warn('[notes] Early notes could not be kept:', error);

export type NotePersistence = ReturnType<typeof createNotePersistence>;
