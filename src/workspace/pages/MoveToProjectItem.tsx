/*
 * A menu row whose submenu moves a conversation to a project. The submenu shows either
 * `ProjectChoices` or, after "New project", `NewProjectField`; `MoveToProjectItem` switches
 * between them and holds the load state for both. Either one changes the chat store first and then
 * calls `onDone`, which closes the whole menu.
 */
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { PROJECT_NAME_MAX_LENGTH } from '../../chat/validateProjectFields';
import { isWebBuild } from '../../foundation/device/runtime';
import type { Conversation } from '../../foundation/records/conversation';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { SubmenuItem } from '../../kit/menus/SubmenuItem';

interface MoveToProjectItemProps {
  conversation: Conversation;
  /** Called when the whole menu should close. */
  onClose: () => void;
}

/** The row of a conversation's menu that lists the projects it can be moved to. */
export function MoveToProjectItem({ conversation, onClose }: MoveToProjectItemProps) {
  const { t } = useLocale();
  const row = useRef<HTMLDivElement>(null);
  const [isNaming, setIsNaming] = useState(false);
  // Held here rather than in `ProjectChoices`, which unmounts when the name field replaces it. The
  // list can then come back without loading again.
  const load = useProjectLoad();

  function stopNaming() {
    setIsNaming(false);
    // The name field is about to disappear, so the focus goes to the row, which stays rendered
    // throughout.
    row.current?.focus();
  }

  return (
    <SubmenuItem
      ref={row}
      icon="folder"
      label={t('chat.menu.move_to_project')}
      minWidth={184}
      isHeldOpen={isNaming}
      onClose={() => setIsNaming(false)}
    >
      {isNaming ? (
        <NewProjectField conversationId={conversation.id} onDone={onClose} onCancel={stopNaming} />
      ) : (
        <ProjectChoices conversation={conversation} load={load} onDone={onClose} onCreate={() => setIsNaming(true)} />
      )}
    </SubmenuItem>
  );
}

/** Loads the projects in the web build, when the list first opens. The desktop app has all of them already. */
function useProjectLoad() {
  // The web build goes from `idle` to `loading` and then to `ready` or `error`. A retry leads from
  // `error` back to `loading`. Elsewhere the state is `ready` from the start, so nothing is
  // loaded.
  const [state, setState] = useState<'idle' | 'loading' | 'ready' | 'error'>(isWebBuild() ? 'idle' : 'ready');
  async function start() {
    setState('loading');
    // A failed import, a rejected load and a result of false all end up as `error`, so `start`
    // doesn't reject and callers needn't catch.
    const isLoaded = await import('../../sync/cloudSyncServices')
      .then(({ hydrateWebProjects }) => hydrateWebProjects())
      .catch(() => false);
    setState(isLoaded ? 'ready' : 'error');
  }
  return { state, start };
}

interface ProjectChoicesProps {
  conversation: Conversation;
  load: ReturnType<typeof useProjectLoad>;
  onDone: () => void;
  onCreate: () => void;
}

function ProjectChoices({ conversation, load, onDone, onCreate }: ProjectChoicesProps) {
  const { t } = useLocale();
  // `start` is a new function on each render. As an effect event it can be called from the effect
  // without being a dependency, so the effect reruns only when the state changes.
  const startLoad = useEffectEvent(load.start);
  useEffect(() => {
    // Loads only from `idle`. After an error nothing restarts by itself; the user has to choose
    // the retry row.
    if (load.state === 'idle') void startLoad();
  }, [load.state]);
  // Filters outside the selector, because a selector that returns a new array each time would look
  // changed to the store on every check.
  const projects = useChatStore((state) => state.projects).filter(({ deletedAt }) => deletedAt === null);
  // Returns a click handler for one target. Null takes the conversation out of its project.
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
        // The current project is checked and also disabled, so the conversation can't be moved to
        // where it already is.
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
      {load.state === 'loading' && <PopoverMenuItem label={t('common.loading')} disabled />}
      {load.state === 'ready' && projects.length === 0 && (
        <PopoverMenuItem label={t('chat.menu.no_projects')} disabled />
      )}
      {load.state === 'error' && (
        <>
          <PopoverMenuItem label={t('common.action_failed')} disabled />
          <PopoverMenuItem icon="regenerate" label={t('chat.retry')} onClick={load.start} />
        </>
      )}
    </>
  );
}

interface NewProjectFieldProps {
  conversationId: string;
  onDone: () => void;
  onCancel: () => void;
}

/** Creates a project and moves the conversation there. */
function NewProjectField({ conversationId, onDone, onCancel }: NewProjectFieldProps) {
  const { t } = useLocale();
  const field = useRef<HTMLInputElement>(null);
  const [isCreating, setIsCreating] = useState(false);
  useEffect(() => field.current?.focus(), []);

  async function create(name: string) {
    // An empty name does nothing and leaves the field open. The second check ignores Enter while a
    // project is still being created, which would otherwise make two.
    if (!name || isCreating) return;
    setIsCreating(true);
    try {
      const { createProject, moveToProject } = useChatStore.getState();
      // The project is awaited before `moveToProject` runs, so if creating it fails, the
      // conversation stays where it was.
      moveToProject(conversationId, await createProject({ name }));
      onDone();
    } catch (error) {
      console.error('Failed to create project', error);
      showToast(t('common.action_failed'), 'error');
      // Enables the field again for another try. The input is uncontrolled, so the typed name is
      // still there.
      setIsCreating(false);
    }
  }

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    // Enter that confirms a word in an input method must not create a project. Other keys keep
    // their normal effect.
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
