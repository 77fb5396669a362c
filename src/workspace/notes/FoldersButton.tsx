import { useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocale } from '../../i18n/localeStore';
import { isModalOpen } from '../../kit/dialogs/useModalFocus';
import { useFloatingMenu } from '../../kit/menus/useFloatingMenu';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useNotesStore } from '../../notes/notesStore';
import { FolderList } from './FolderList';

/** Opens the folders in a menu. Shown if the window is too narrow for their pane. */
export function FoldersButton() {
  const { t } = useLocale();
  const [anchor, setAnchor] = useState<Element | null>(null);
  return (
    <>
      <TooltipIconButton
        label={t('notes.folders')}
        icon="folder"
        className="qv-icon-button qv-notes-folders-button"
        aria-haspopup="dialog"
        aria-expanded={anchor !== null}
        onClick={(event) => setAnchor(anchor ? null : event.currentTarget)}
      />
      {anchor && <FoldersMenu anchor={anchor} onClose={() => setAnchor(null)} />}
    </>
  );
}

function FoldersMenu({ anchor, onClose }: { anchor: Element; onClose: () => void }) {
  const { t } = useLocale();
  const menuProps = useFloatingMenu({
    anchor,
    gap: 6,
    height: { max: 480, min: 160 },
    // Clicks in the dialog that confirms a deletion don't count as clicks outside the menu.
    onClose: () => !isModalOpen() && onClose(),
  });
  const collection = useNotesStore((state) => state.selectedCollection);
  const before = useRef(collection);
  useEffect(() => {
    if (collection !== before.current) onClose();
  }, [collection, onClose]);
  return createPortal(
    <div
      {...menuProps}
      role="dialog"
      aria-label={t('notes.folders')}
      className="qv-menu qv-menu--solid qv-folders qv-folders-menu"
    >
      <FolderList />
    </div>,
    document.body,
  );
}
