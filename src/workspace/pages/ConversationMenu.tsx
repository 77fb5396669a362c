/*
 * Builds the rows of a conversation's menu and, after "Rename", shows a title field in their
 * place. Most rows run a store action on the conversation's id and then close the menu through
 * `andClose`. Renaming works differently: `RenameEditor` keeps the typed title in a ref and saves
 * it when it unmounts, so whatever closes the menu also saves.
 */
import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useChatStore } from '../../chat/chatStore';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import type { Conversation } from '../../foundation/records/conversation';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { MoveToProjectItem } from './MoveToProjectItem';
import './ConversationMenu.css';

const MAX_TITLE_LENGTH = 255;

interface ConversationMenuProps {
  conversation: Conversation;
  /** Called when the menu should close. */
  onClose: () => void;
  /** Called when the user chooses "Delete". Has to close the menu and open `DeleteConversationDialog`. */
  onRequestDelete: () => void;
}

/** The actions for a conversation. Render them inside a `PopoverMenu`. */
export function ConversationMenu({ conversation, onClose, onRequestDelete }: ConversationMenuProps) {
  const { t } = useLocale();
  const [isRenaming, setIsRenaming] = useState(false);
  const renameRow = useRef<HTMLDivElement>(null);
  const { id, pinned, starred, archived } = conversation;
  // Takes the actions without subscribing to the store. The values that change, such as `pinned`,
  // come in with the `conversation` prop.
  const { togglePin, toggleStar, archiveConversation, unarchiveConversation } = useChatStore.getState();
  // Wraps an action in a click handler that passes it the id and then closes the menu. It doesn't
  // wait for async actions, so with `saveToNotebook` the menu closes while the store is still
  // being imported.
  const andClose = (action: (id: string) => void) => () => {
    action(id);
    onClose();
  };

  function archive() {
    // Uses the `id` from the component, so the toast's action can still unarchive this
    // conversation after the menu has gone.
    archiveConversation(id);
    // Only the search still finds archived conversations, so the toast offers a quick way back.
    const undo = { label: t('chat.menu.unarchive'), onClick: () => unarchiveConversation(id) };
    showToast(t('chat.section.archived_count', { count: 1 }), 'success', { action: undo });
  }

  async function saveToNotebook() {
    const { useNotebookStore } = await import('../../library/notebookStore');
    useNotebookStore.getState().openSavePicker(id);
  }

  function stopRenaming() {
    // The rows aren't rendered while the editor is shown, so `renameRow` is empty until they come
    // back. `flushSync` renders them at once; with a normal state update, the `focus` call on the
    // next line would find no row.
    flushSync(() => setIsRenaming(false));
    renameRow.current?.focus();
  }

  if (isRenaming) {
    return <RenameEditor conversation={conversation} onDone={onClose} onCancel={stopRenaming} />;
  }
  return (
    <>
      <PopoverMenuItem ref={renameRow} icon="edit" label={t('chat.menu.rename')} onClick={() => setIsRenaming(true)} />
      <PopoverMenuItem
        icon="pin"
        label={t(pinned ? 'chat.menu.unpin' : 'chat.menu.pin')}
        onClick={andClose(togglePin)}
      />
      <PopoverMenuItem
        icon="star"
        label={t(starred ? 'chat.menu.remove_from_favorites' : 'chat.menu.add_to_favorites')}
        onClick={andClose(toggleStar)}
      />
      {ADVANCED_WORKSPACE_ENABLED && <MoveToProjectItem conversation={conversation} onClose={onClose} />}
      {ADVANCED_WORKSPACE_ENABLED && (
        <PopoverMenuItem icon="notebook" label={t('notebook.save_convo')} onClick={andClose(saveToNotebook)} />
      )}
      <PopoverMenuDivider />
      <PopoverMenuItem
        icon={archived ? 'unarchive' : 'archive'}
        label={t(archived ? 'chat.menu.unarchive' : 'chat.menu.archive')}
        onClick={andClose(archived ? unarchiveConversation : archive)}
      />
      <PopoverMenuDivider />
      <PopoverMenuItem icon="trash" label={t('chat.menu.delete')} danger onClick={onRequestDelete} />
    </>
  );
}

interface RenameEditorProps {
  conversation: Conversation;
  onDone: () => void;
  onCancel: () => void;
}

/** Saves the new title however the editor closes, even by a click outside the menu. Only Escape discards it. */
function RenameEditor({ conversation, onDone, onCancel }: RenameEditorProps) {
  const { t } = useLocale();
  const fieldId = useId();
  const field = useRef<HTMLInputElement>(null);
  // Stays null until the user types, so opening and closing the editor saves nothing. It's a ref
  // because the effect's cleanup has to read the latest text, while a state value would be the one
  // from the render in which the effect ran.
  const newTitle = useRef<string | null>(null);

  useEffect(() => {
    field.current?.focus();
    field.current?.select();
    // Runs when the editor unmounts, and is the one place that saves. "  Trip  " is saved as
    // "Trip", while an empty or blank title is skipped and the old one stays.
    return () => {
      const title = newTitle.current?.trim();
      if (title) useChatStore.getState().renameConversation(conversation.id, title);
    };
  }, [conversation.id]);

  function onKeyDown(event: KeyboardEvent) {
    // While an input method is composing, Enter and Escape belong to it, so they must not close
    // the editor.
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    if (event.key === 'Enter') {
      onDone();
    } else {
      // Has to come before `onCancel`, which unmounts the editor: the cleanup reads this ref and
      // would save the discarded title.
      newTitle.current = null;
      onCancel();
    }
  }

  return (
    <div className="qv-conversation-menu-editor">
      <label htmlFor={fieldId} className="qv-field-label">
        {t('chat.menu.rename_label')}
      </label>
      <input
        ref={field}
        id={fieldId}
        className="qv-field"
        dir="auto"
        maxLength={MAX_TITLE_LENGTH}
        defaultValue={conversation.title}
        onChange={(event) => {
          newTitle.current = event.target.value;
        }}
        onKeyDown={onKeyDown}
        onBlur={onDone}
      />
    </div>
  );
}
