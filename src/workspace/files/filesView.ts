/*
 * Holds the types that the files page shares with its views.
 */
import type { LibraryFile } from '../../foundation/api/filesApi';

export type FilesView = 'grid' | 'list';

export interface FileActions {
  onOpen: (file: LibraryFile) => void;
  onDelete: (file: LibraryFile) => void;
}
