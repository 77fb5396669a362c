import { type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { shownTitle } from '../../chat/context/titles';
import { hasGraphicsProcessor } from '../../composer/glass/hasGraphicsProcessor';
import { ADVANCED_WORKSPACE_ENABLED } from '../../foundation/buildFlags';
import { useLocale } from '../../i18n/localeStore';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import { Dialog } from '../../kit/dialogs/Dialog';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { EmptyState } from '../../kit/lists/EmptyState';
import { SearchField } from '../../kit/SearchField';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { focusMessageField } from '../../kit/useWritingFocus';
import { useNotesStore } from '../../notes/notesStore';
import { useAppAreaStore } from '../../places/appAreaStore';
import { getShortcutKeys } from '../../shortcuts/customShortcuts';
import { matchesShortcut } from '../../shortcuts/shortcutKeys';
import { formatShortcutById, isMacPlatform } from '../../shortcuts/shortcutLabels';
import { startNewChat } from '../newChatActions';
import { findConversations } from './findConversations';
import { findNotes } from './findNotes';
import { formatRelativeTime } from './formatRelativeTime';
import { clearRecentSearches, readRecentSearches, recordSearch } from './recentSearches';
import './GlobalSearch.css';

const RESULT_LIMIT = 20;

export interface GlobalSearchProps {
  open: boolean;
  initialQuery?: string;
  /** Called with the text in the field, or with nothing after a result was opened. */
  onClose: (query?: string) => void;
  onOpenSettings: () => void;
  onNavigate: () => void;
}

interface Row {
  id: string;
  icon: AppIconName;
  title: string;
  /** The time of a result, or the shortcut of an action. */
  detail: string;
  run: () => void;
}

/** Finds conversations and notes from anywhere in the main window, and offers common actions. */
export function GlobalSearch({ open, initialQuery = '', ...props }: GlobalSearchProps) {
  return open ? <SearchPalette key={initialQuery} initialQuery={initialQuery} {...props} /> : null;
}

function SearchPalette({
  initialQuery,
  onClose,
  onNavigate,
  onOpenSettings,
}: Omit<GlobalSearchProps, 'open'> & { initialQuery: string }) {
  const { t } = useLocale();
  const conversations = useChatStore((state) => state.conversations);
  const chatView = useChatStore((state) => state.chatView);
  const [query, setQuery] = useState(initialQuery);
  // An id, not an index: if the list changes in the meantime, Enter must not run another row.
  const [selectedId, setSelectedId] = useState<string>();
  const [recentSearches, setRecentSearches] = useState(readRecentSearches);
  const [isClearing, setIsClearing] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  useEffect(() => input.current?.select(), []);

  /** Focuses the page that was opened, not the button that had opened the search. */
  function leave() {
    focusMessageField();
    onNavigate();
    onClose();
  }

  const wanted = query.trim();
  const found = useMemo(() => findConversations(conversations, wanted), [conversations, wanted]);
  const results = found.map(
    ({ id, kind, title, updatedAt, archived }): Row => ({
      id: `chat-${id}`,
      icon: archived ? 'archive' : kind === 'work' ? 'work' : 'chat',
      title: shownTitle(title),
      detail: [archived && t('messages.nav.archived'), formatRelativeTime(updatedAt)].filter(Boolean).join(' · '),
      run() {
        recordSearch(wanted);
        useAppAreaStore.getState().openWorkspace();
        useChatStore.getState().selectConversation(id);
        leave();
      },
    }),
  );
  const noteRows = useNoteRows(wanted, () => {
    recordSearch(wanted);
    leave();
  });
  const isInNotes = ADVANCED_WORKSPACE_ENABLED && chatView === 'notes';
  const quickActions: Row[] = [
    ...(isInNotes
      ? [
          {
            id: 'new-note',
            icon: 'notes' as const,
            title: t('search.quick_action.new_note'),
            detail: '',
            run() {
              useAppAreaStore.getState().openWorkspace();
              useNotesStore.getState().createNote(t('notes.default_title'));
              leave();
            },
          },
        ]
      : []),
    {
      id: 'new-chat',
      icon: 'compose',
      title: t('search.quick_action.new_chat'),
      detail: formatShortcutById('new-conversation', isMacPlatform(), ' + '),
      run() {
        useAppAreaStore.getState().openWorkspace();
        useChatStore.getState().exitProject();
        startNewChat();
        leave();
      },
    },
    {
      id: 'settings',
      icon: 'settings',
      title: t('search.quick_action.settings'),
      detail: formatShortcutById('settings', isMacPlatform(), ' + '),
      run() {
        onOpenSettings();
        onClose();
      },
    },
  ];
  const shownResults = (isInNotes ? [...noteRows, ...results] : [...results, ...noteRows]).slice(0, RESULT_LIMIT);
  const rows = wanted ? shownResults : quickActions;
  const selected = rows.find(({ id }) => id === selectedId) ?? rows[0];
  const rowId = (row: Row) => `${listId}-${row.id}`;

  function search(next: string) {
    setQuery(next);
    setSelectedId(undefined);
  }

  function moveSelection(step: number) {
    if (!selected) return;
    const next = rows.at((rows.indexOf(selected) + step) % rows.length) as Row;
    setSelectedId(next.id);
    document.getElementById(rowId(next))?.scrollIntoView({ block: 'nearest' });
  }

  function onKeyDown(event: KeyboardEvent) {
    // While an input method composes text, its keys choose words.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'ArrowDown') moveSelection(1);
    else if (event.key === 'ArrowUp') moveSelection(-1);
    else if (event.key === 'Enter') selected?.run();
    else if (matchesShortcut(event, getShortcutKeys('global-search'))) close();
    else return;
    event.preventDefault();
  }

  const close = () => onClose(wanted || undefined);
  return (
    <Dialog
      label={t('common.search')}
      width={720}
      className="qv-global-search"
      // Without a graphics processor, the blur would delay every typed letter.
      backdropClassName={`qv-global-search-backdrop ${hasGraphicsProcessor() ? 'is-blurred' : ''}`}
      onClose={close}
    >
      <div className="qv-global-search-bar">
        <SearchField
          ref={input}
          data-initial-focus
          role="combobox"
          aria-expanded={rows.length > 0}
          aria-controls={listId}
          // Not at first: a screen reader would say the row instead of the field.
          aria-activedescendant={selected && (wanted || selectedId) ? rowId(selected) : undefined}
          value={query}
          placeholder={t('search.placeholder')}
          clearLabel={t('search.clear')}
          onChange={search}
          onKeyDown={onKeyDown}
        />
        <TooltipIconButton
          label="Close (ESC)"
          aria-label="Close Esc"
          className="qv-global-search-close"
          onClick={close}
        >
          Esc
        </TooltipIconButton>
      </div>

      {/* biome-ignore lint/a11y/noStaticElementInteractions: a press here leaves the focus in the text field */}
      <div key={wanted} className="qv-global-search-body" onMouseDown={(event) => event.preventDefault()}>
        {!wanted && recentSearches.length > 0 && (
          <section>
            <div className="qv-global-search-heading">
              <h2 className="qv-group-title">{t('search.section.recent')}</h2>
              <TooltipIconButton
                icon="trash"
                iconSize={14}
                label={t('search.clear_all')}
                onClick={() => setIsClearing(true)}
              />
            </div>
            <div className="qv-global-search-recent">
              {recentSearches.map((recent) => (
                <button
                  key={recent}
                  type="button"
                  className="qv-chip"
                  onClick={() => {
                    search(recent);
                    input.current?.focus();
                  }}
                >
                  <span className="qv-truncate">{recent}</span>
                </button>
              ))}
            </div>
          </section>
        )}
        {!wanted && (
          <div className="qv-global-search-heading">
            <h2 className="qv-group-title">{t('search.section.quick_actions')}</h2>
          </div>
        )}
        {rows.length > 0 ? (
          <div
            role="listbox"
            id={listId}
            className="qv-global-search-list"
            aria-label={wanted ? t('common.search') : t('search.section.quick_actions')}
          >
            {rows.map((row) => (
              // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the text field has the focus and the keys
              <div
                key={row.id}
                id={rowId(row)}
                role="option"
                aria-selected={row === selected}
                className="qv-global-search-row"
                onMouseMove={() => setSelectedId(row.id)}
                onClick={row.run}
              >
                <AppIcon name={row.icon} size={16} />
                <span className="qv-truncate" dir="auto">
                  {row.title}
                </span>
                <span className="qv-global-search-detail">{row.detail}</span>
              </div>
            ))}
          </div>
        ) : (
          <EmptyState icon="search" title={t('search.no_results.title')} subtitle={t('search.no_results.subtitle')} />
        )}
      </div>

      <footer className="qv-global-search-footer">
        <span>
          <kbd>↑</kbd>
          <kbd>↓</kbd>
          {t('search.hint.navigate')}
        </span>
        <span>
          <kbd>↵</kbd>
          {t('search.hint.select')}
        </span>
      </footer>

      <ConfirmDialog
        isOpen={isClearing}
        role="alertdialog"
        danger
        title={t('search.clear_confirm.title')}
        confirmLabel={t('search.clear_confirm.confirm')}
        cancelLabel={t('search.clear_confirm.cancel')}
        onCancel={() => setIsClearing(false)}
        onConfirm={() => {
          clearRecentSearches();
          setRecentSearches([]);
          setIsClearing(false);
          // The button that had the focus disappears with the list.
          input.current?.focus();
        }}
      />
    </Dialog>
  );
}

/** Returns rows for the matching notes. Empty in builds without the advanced workspace. */
function useNoteRows(wanted: string, onOpened: () => void): Row[] {
  const notes = useNotesStore((state) => state.notes);
  const folders = useNotesStore((state) => state.folders);
  useEffect(() => {
    if (ADVANCED_WORKSPACE_ENABLED) void useNotesStore.getState().hydrate();
  }, []);
  const found = useMemo(
    () => (ADVANCED_WORKSPACE_ENABLED ? findNotes({ notes, folders }, wanted) : []),
    [notes, folders, wanted],
  );
  return found.map(({ id, title, detail }) => ({
    id: `note-${id}`,
    icon: 'notes',
    title,
    detail,
    run() {
      useAppAreaStore.getState().openWorkspace();
      useChatStore.getState().setChatView('notes');
      useNotesStore.getState().openNote(id);
      onOpened();
    },
  }));
}
