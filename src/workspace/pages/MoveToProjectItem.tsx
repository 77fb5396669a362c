import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { PROJECT_NAME_MAX_LENGTH } from '../../chat/validateProjectFields';
import type { Conversation } from '../../foundation/records/conversation';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../../shell/kit/PopoverMenu';
import { PopoverMenuDivider } from '../../shell/kit/PopoverMenuDivider';
import { PopoverMenuItem } from '../../shell/kit/PopoverMenuItem';

/** The pointer may leave the row and its menu for this long, such as on its way from one to the other. */
const SUBMENU_CLOSE_DELAY_MS = 140;

interface MoveToProjectItemProps {
  conversation: Conversation;
  /** Closes the whole menu. */
  onClose: () => void;
}

/** The row of a conversation's menu that lists the projects it can be moved to. */
export function MoveToProjectItem({ conversation, onClose }: MoveToProjectItemProps) {
  const { t } = useLocale();
  const row = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [isNaming, setIsNaming] = useState(false);
  const closeTimer = useRef<number | undefined>(undefined);
  useEffect(() => () => window.clearTimeout(closeTimer.current), []);

  function open() {
    window.clearTimeout(closeTimer.current);
    setIsOpen(true);
  }
  function close() {
    window.clearTimeout(closeTimer.current);
    setIsOpen(false);
    setIsNaming(false);
  }
  function stopNaming() {
    setIsNaming(false);
    row.current?.focus();
  }
  function closeSoon() {
    if (!isNaming) closeTimer.current = window.setTimeout(close, SUBMENU_CLOSE_DELAY_MS);
  }
  function onKeyDown(event: KeyboardEvent) {
    if (event.target instanceof HTMLInputElement) return;
    if (event.key === 'ArrowRight') open();
    else if (event.key === 'ArrowLeft' && isOpen) {
      row.current?.focus();
      close();
    }
  }

  return (
    // The submenu stands elsewhere in the document, but its events come here.
    // biome-ignore lint/a11y/noStaticElementInteractions: the rows inside are the controls
    <div onMouseEnter={open} onMouseLeave={closeSoon} onKeyDown={onKeyDown}>
      <PopoverMenuItem
        ref={row}
        icon="folder"
        label={t('chat.menu.move_to_project')}
        hasSubmenu
        ariaExpanded={isOpen}
        onClick={isOpen ? close : open}
      />
      {isOpen && (
        <PopoverMenu
          anchorEl={row.current}
          placement="beside"
          minWidth={184}
          ariaLabel={t('chat.menu.move_to_project')}
          onClose={close}
        >
          {isNaming ? (
            <NewProjectField conversationId={conversation.id} onDone={onClose} onCancel={stopNaming} />
          ) : (
            <ProjectChoices conversation={conversation} onDone={onClose} onCreate={() => setIsNaming(true)} />
          )}
        </PopoverMenu>
      )}
    </div>
  );
}

interface ProjectChoicesProps {
  conversation: Conversation;
  onDone: () => void;
  onCreate: () => void;
}

function ProjectChoices({ conversation, onDone, onCreate }: ProjectChoicesProps) {
  const { t } = useLocale();
  const projects = useChatStore((state) => state.projects).filter(({ deletedAt }) => deletedAt === null);
  const moveTo = (projectId: string | null) => () => {
    useChatStore.getState().moveToProject(conversation.id, projectId);
    onDone();
  };
  return (
    <>
      <PopoverMenuItem icon="plus" label={t('chat.menu.new_project')} onClick={onCreate} />
      {conversation.projectId && (
        <PopoverMenuItem icon="close" label={t('chat.menu.remove_from_project')} onClick={moveTo(null)} />
      )}
      <PopoverMenuDivider />
      {projects.map(({ id, name }) => {
        const isCurrent = id === conversation.projectId;
        return (
          <PopoverMenuItem
            key={id}
            icon="folder"
            label={name}
            checked={isCurrent}
            disabled={isCurrent}
            onClick={moveTo(id)}
          />
        );
      })}
      {projects.length === 0 && <PopoverMenuItem label={t('chat.menu.no_projects')} disabled />}
    </>
  );
}

interface NewProjectFieldProps {
  conversationId: string;
  onDone: () => void;
  onCancel: () => void;
}

/** Makes a project and moves the conversation there. */
function NewProjectField({ conversationId, onDone, onCancel }: NewProjectFieldProps) {
  const { t } = useLocale();
  const field = useRef<HTMLInputElement>(null);
  const [isCreating, setIsCreating] = useState(false);
  useEffect(() => field.current?.focus(), []);

  async function create(name: string) {
    if (!name || isCreating) return;
    setIsCreating(true);
    try {
      const { createProject, moveToProject } = useChatStore.getState();
      moveToProject(conversationId, await createProject({ name }));
      onDone();
    } catch (error) {
      console.error('Failed to create project', error);
      showToast(t('common.action_failed'), 'error');
      setIsCreating(false);
    }
  }

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    if (event.key === 'Enter') void create(event.currentTarget.value.trim());
    else onCancel();
  }

  const label = t('chat.menu.new_project_placeholder');
  return (
    <input
      ref={field}
      className="qv-field"
      aria-label={label}
      placeholder={label}
      maxLength={PROJECT_NAME_MAX_LENGTH}
      disabled={isCreating}
      onKeyDown={onKeyDown}
    />
  );
}
