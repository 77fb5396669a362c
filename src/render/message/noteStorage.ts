import type { MarkdownNoteCapture } from './buildReplyNoteCapture';

/** The notes lie in a folder above this one, which hands in what replies need of them. */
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
