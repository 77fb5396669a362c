import { useRef, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { useSaveOnLeave } from '../../kit/useSaveOnLeave';
import { useNotesStore } from '../../notes/notesStore';

/** The folder whose name is being typed: a new one inside its parent, or an existing one. */
export type Naming = { parentId: string | null } | { folderId: string };

interface FolderNameFieldProps {
  naming: Naming;
  name?: string;
  /** Called with the folder to focus next, if a key has ended the naming. */
  onDone: (nextFocus?: string | null) => void;
}

export function FolderNameField({ naming, name = '', onDone }: FolderNameFieldProps) {
  const { t } = useLocale();
  const [text, setText] = useState(name);
  const { createFolder, renameFolder } = useNotesStore.getState();
  const isDone = useRef(false);
  function end(isWanted: boolean, isByKey = false) {
    if (isDone.current) return;
    isDone.current = true;
    let nextFocus = 'folderId' in naming ? naming.folderId : naming.parentId;
    if (isWanted && 'folderId' in naming) renameFolder(naming.folderId, text);
    else if (isWanted && 'parentId' in naming) {
      // A click elsewhere doesn't open the folder: the user may have clicked into the open note to continue writing.
      nextFocus = createFolder(text, naming.parentId, isByKey) ?? nextFocus;
    }
    onDone(isByKey ? nextFocus : undefined);
  }
  useSaveOnLeave(() => {
    if (text !== name) end(true);
  });
  return (
    <div className="qv-folder">
      <div className="qv-nav-row">
        <AppIcon name="folder" size={15} />
        <input
          className="qv-field qv-folder-name"
          // biome-ignore lint/a11y/noAutofocus: the user has just chosen to type a name
          autoFocus
          value={text}
          placeholder={t('notes.folder_name_placeholder')}
          aria-label={t('notes.folder_name_placeholder')}
          onChange={(event) => setText(event.target.value)}
          onBlur={() => end(true)}
          onKeyDown={(event) => {
            if (event.nativeEvent.isComposing) return;
            if (event.key !== 'Enter' && event.key !== 'Escape') return;
            event.stopPropagation();
            end(event.key === 'Enter', true);
          }}
        />
      </div>
    </div>
  );
}
