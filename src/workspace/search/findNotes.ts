import { extractNoteFirstTextLine, stripMarkdownInline } from '../../foundation/text/noteTitles';
import { t } from '../../i18n/translate';
import { noteSnippet } from '../../notes/noteCollections';
import { folderPath } from '../../notes/noteFolders';
import { INBOX_FOLDER_ID, type NotesContent } from '../../notes/noteRecords';

const SEARCH_RESULT_LIMIT = 20;

interface FoundNote {
  id: string;
  title: string;
  /** The folder, and the matching line or the beginning of the note. */
  detail: string;
}

export function findNotes({ notes, folders }: NotesContent, query: string): FoundNote[] {
  const wanted = query.trim().toLocaleLowerCase();
  const found: FoundNote[] = [];
  if (!wanted) return found;
  for (const note of notes) {
    if (found.length === SEARCH_RESULT_LIMIT) break;
    const holdsWanted = (text: string) => text.toLocaleLowerCase().includes(wanted);
    const isInTitle = holdsWanted(note.title);
    if (note.deletedAt || !(isInTitle || holdsWanted(note.body))) continue;
    const foundLine = isInTitle ? '' : extractNoteFirstTextLine(note.body.split('\n').find(holdsWanted) ?? '');
    const path = folderPath(folders, note.folderId, ({ id, name }) =>
      id === INBOX_FOLDER_ID ? t('notes.inbox') : name,
    );
    const detail = [path.join(' / ') || t('notes.inbox'), stripMarkdownInline(foundLine || noteSnippet(note))];
    found.push({
      id: note.id,
      title: note.title.trim() || t('notes.untitled'),
      detail: detail.filter(Boolean).join(' · '),
    });
  }
  return found;
}
