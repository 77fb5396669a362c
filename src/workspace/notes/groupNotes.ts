import { t } from '../../i18n/translate';
import type { Note, NoteSortMode } from '../../notes/noteRecords';

const DAY_MS = 86_400_000;

interface NoteGroup {
  /** Empty if the notes need no heading. */
  title: string;
  notes: Note[];
}

/** Groups the notes without changing their order. If they are sorted by title, there are no headings by time. */
export function groupNotes(notes: readonly Note[], mode: NoteSortMode, now = Date.now()): NoteGroup[] {
  const groups: NoteGroup[] = [];
  for (const note of notes) {
    const title = note.pinnedAt
      ? t('notes.group_pinned')
      : mode === 'title'
        ? ''
        : titleOfAge(mode === 'created' ? note.createdAt : note.updatedAt, now);
    const group = groups.at(-1);
    if (group?.title === title) group.notes.push(note);
    else groups.push({ title, notes: [note] });
  }
  return groups;
}

function titleOfAge(iso: string, now: number): string {
  const startOfToday = new Date(now).setHours(0, 0, 0, 0);
  const time = Date.parse(iso);
  if (time >= startOfToday) return t('datetime.today');
  if (time >= startOfToday - 7 * DAY_MS) return t('notes.group.previous_7_days');
  if (time >= startOfToday - 30 * DAY_MS) return t('notes.group.previous_30_days');
  return String(new Date(time).getFullYear());
}
