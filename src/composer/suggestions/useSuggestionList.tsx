import { Fragment, type ReactNode, useEffect, useRef, useState } from 'react';
import { nextRow } from '../../kit/menus/useFloatingMenu';
import type { TypingList } from '../composerContext';
import { SuggestionPopover } from './SuggestionPopover';

interface Suggestion {
  /** The id of the row's element. */
  id: string;
  content: ReactNode;
  /** If given, a group with this heading begins at the row. */
  heading?: string | null;
  /** If given, the row is a switch. */
  isOn?: boolean;
  /** Shown below the list while the row is highlighted. */
  description?: string;
  onSelect(): void;
}

interface SuggestionListOptions {
  /** The id of the list's element. */
  id: string;
  label: string;
  /** The composer's card. */
  anchor: HTMLElement | null;
  /** What the suggestions are for. A new query highlights the first row again. Null while the list is closed. */
  query: string | null;
  suggestions: readonly Suggestion[];
  /** Shown if there are no suggestions. Without it, the list is hidden then. */
  emptyText?: string;
  /** Replaces the default for Tab, which is to select the row, as Enter does. */
  onTab?(index: number): void;
  onClose(): void;
}

/** A list that opens while the user types. The text keeps the focus, and its keys move through the rows. */
export function useSuggestionList({
  id,
  label,
  anchor,
  query,
  suggestions,
  emptyText,
  onTab,
  onClose,
}: SuggestionListOptions): TypingList {
  const [answered, setAnswered] = useState(query);
  const [reached, setReached] = useState(0);
  if (query !== answered) {
    setAnswered(query);
    setReached(0);
  }
  const isOpen = query !== null && anchor !== null && (suggestions.length > 0 || emptyText !== undefined);
  const index = Math.min(reached, suggestions.length - 1);
  const highlighted = isOpen ? suggestions[index] : undefined;

  const row = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls when another row is highlighted
  useEffect(() => {
    row.current?.scrollIntoView({ block: 'nearest' });
  }, [highlighted?.id]);

  function handleKey(event: KeyboardEvent): boolean {
    if (!highlighted) return false;
    const next = event.key.startsWith('Arrow') ? nextRow(event.key, index, suggestions.length) : null;
    if (next !== null) setReached(next);
    else if (event.key === 'Tab' && !event.shiftKey && onTab) onTab(index);
    else if ((event.key === 'Enter' || event.key === 'Tab') && !event.shiftKey) highlighted.onSelect();
    else return false;
    event.preventDefault();
    return true;
  }

  const drawRow = (suggestion: Suggestion, position: number) => (
    <Fragment key={suggestion.id}>
      {suggestion.heading && position > 0 && <div className="qv-menu-divider" />}
      {suggestion.heading && <div className="qv-menu-heading">{suggestion.heading}</div>}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keys are handled in the text, which keeps the focus */}
      <div
        ref={suggestion === highlighted ? row : undefined}
        id={suggestion.id}
        role="option"
        aria-checked={suggestion.isOn}
        aria-selected={suggestion === highlighted}
        tabIndex={-1}
        className={suggestion === highlighted ? 'qv-menu-item is-highlighted' : 'qv-menu-item'}
        onMouseDown={(event) => event.preventDefault()}
        onMouseMove={() => setReached(position)}
        onClick={suggestion.onSelect}
      >
        {suggestion.content}
      </div>
    </Fragment>
  );

  const element = isOpen && (
    <SuggestionPopover
      key={id}
      anchor={anchor}
      footer={
        highlighted?.description && (
          <p className="qv-suggestion-footer qv-truncate" role="status">
            {highlighted.description}
          </p>
        )
      }
      onClose={onClose}
    >
      {suggestions.length === 0 ? (
        <p className="qv-suggestion-empty">{emptyText}</p>
      ) : (
        <div id={id} role="listbox" aria-label={label}>
          {suggestions.map(drawRow)}
        </div>
      )}
    </SuggestionPopover>
  );
  return { element, handleKey, listed: highlighted && { listId: id, rowId: highlighted.id } };
}
