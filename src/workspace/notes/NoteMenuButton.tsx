import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { withoutCaptureMarker } from '../../notes/captureNote';
import type { Note } from '../../notes/noteRecords';
import { useNotesStore } from '../../notes/notesStore';
import { downloadFile } from '../../render/message/downloadFile';
import { folderLabel } from './useShownNotes';

/** The actions for a note, wherever it is listed. */
export function NoteMenuButton({ note }: { note: Note }) {
  const { t } = useLocale();
  const [menu, setMenu] = useState<{ anchor: Element; isMoving: boolean } | null>(null);
  const [isDeleting, setIsDeleting] = useState(false);
  const folders = useNotesStore((state) => state.folders);
  const { deleteNote, moveNote, permanentlyDeleteNote, restoreNote, togglePin } = useNotesStore.getState();
  const title = note.title || t('notes.untitled');
  const isDeleted = note.deletedAt !== null;
  const run = (action: () => void) => () => {
    setMenu(null);
    action();
  };
  return (
    <>
      <TooltipIconButton
        label={t('notes.note_more')}
        aria-label={`${t('notes.note_more')}: ${title}`}
        icon="more"
        aria-haspopup="menu"
        aria-expanded={menu !== null}
        onClick={(event) => setMenu(menu ? null : { anchor: event.currentTarget, isMoving: false })}
      />
      {menu && !menu.isMoving && (
        <PopoverMenu anchorEl={menu.anchor} align="end" minWidth={180} onClose={() => setMenu(null)}>
          {isDeleted ? (
            <PopoverMenuItem icon="restart" label={t('notes.restore')} onClick={run(() => restoreNote(note.id))} />
          ) : (
            <>
              <PopoverMenuItem
                icon={note.pinnedAt ? 'unpin' : 'pin'}
                label={t(note.pinnedAt ? 'notes.unpin' : 'notes.pin')}
                onClick={run(() => togglePin(note.id))}
              />
              <PopoverMenuItem
                icon="export"
                label={t('notes.move_to')}
                onClick={() => setMenu({ ...menu, isMoving: true })}
              />
              <PopoverMenuItem
                icon="download"
                label={t('notes.export_markdown')}
                onClick={run(() => downloadFile(withoutCaptureMarker(note.body), `${title}.md`, 'text/markdown'))}
              />
              <PopoverMenuDivider />
            </>
          )}
          <PopoverMenuItem
            icon="trash"
            danger
            label={t(isDeleted ? 'notes.delete_permanently' : 'notes.delete')}
            onClick={run(() => setIsDeleting(true))}
          />
        </PopoverMenu>
      )}
      {menu?.isMoving && (
        <PopoverMenu anchorEl={menu.anchor} align="end" minWidth={180} onClose={() => setMenu(null)}>
          {folders.map((folder) => (
            <PopoverMenuItem
              key={folder.id}
              label={folderLabel(folder, t('notes.inbox'))}
              checked={folder.id === note.folderId}
              onClick={run(() => moveNote(note.id, folder.id))}
            />
          ))}
        </PopoverMenu>
      )}
      <ConfirmDialog
        isOpen={isDeleting}
        title={t(isDeleted ? 'notes.permanent_delete_confirm_title' : 'notes.delete_title', { title })}
        message={t(isDeleted ? 'notes.permanent_delete_confirm_message' : 'notes.delete_message')}
        confirmLabel={t('notes.delete_confirm')}
        cancelLabel={t('common.cancel')}
        danger
        onCancel={() => setIsDeleting(false)}
        onConfirm={() => {
          setIsDeleting(false);
          if (isDeleted) permanentlyDeleteNote(note.id);
          else deleteNote(note.id);
        }}
      />
    </>
  );
}
