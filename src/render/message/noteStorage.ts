import type { MarkdownNoteCapture } from './buildReplyNoteCapture';

/** Dependency injection: the notes are in a folder above this one, which provides what replies need of them. */
export interface NoteStorage {
  /** Rejects when the account's notes can't be written. */
  captureMarkdownNote(capture: MarkdownNoteCapture): Promise<{ noteId: string; status: 'created' | 'existing' }>;
  openNote(noteId: string): void;
}

let storage: NoteStorage | null = null;

export function provideNoteStorage(provided: NoteStorage): void {
  storage = provided;
}

export function noteStorage(): NoteStorage | null {
  return storage;
}
