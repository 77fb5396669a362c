import { useId, useState } from 'react';
import { nextRow } from '../shell/kit/useFloatingMenu';
import type { Composer, TypingList } from './composerContext';
import { groupSlashCommands, type RankedCommand, rankSlashCommands } from './toolbar/rankSlashCommands';
import { SlashCommandPalette } from './toolbar/SlashCommandPalette';
import { SLASH_COMMANDS } from './toolbar/slashCommands';
import { readSlashRecents, recordSlashRecent } from './toolbar/slashRecents';

interface TextControls {
  /** Replaces the text of the composer. */
  setText: (text: string) => void;
  /** The same, and the user goes on writing behind it. */
  continueText: (text: string) => void;
}

/** A slash at the beginning of an empty composer opens a list of commands. */
export function useSlashPalette(composer: Composer, { setText, continueText }: TextControls) {
  const { card, place } = composer;
  const isEnabled = !composer.surface.isImageMode;
  const [typed, setTyped] = useState({ place, query: null as string | null });
  const query = typed.place === place ? typed.query : null;
  const [highlightIndex, setHighlightIndex] = useState(0);
  const listId = useId();
  const isOpen = isEnabled && query !== null;

  const offered = SLASH_COMMANDS.filter(({ isOffered }) => isOffered?.(composer) ?? true);
  const ranked = isOpen ? rankSlashCommands(offered, query) : [];
  const groups = isOpen && query.trim() === '' ? groupSlashCommands(ranked, readSlashRecents()) : null;
  const entries = groups?.flatMap(({ items }) => items) ?? ranked;
  const close = () => setTyped({ place, query: null });

  function run({ command }: RankedCommand) {
    close();
    // The text keeps the focus only until the command opens something.
    setText('');
    recordSlashRecent(command.name);
    command.run(composer);
  }

  function handleKey(event: KeyboardEvent): boolean {
    if (!isOpen) return false;
    const highlighted = entries[highlightIndex] ?? entries[0];
    if (!highlighted) return false;
    const next = event.key.startsWith('Arrow') ? nextRow(event.key, highlightIndex, entries.length) : null;
    if (next !== null) setHighlightIndex(next);
    else if (event.key === 'Enter' && !event.shiftKey) run(highlighted);
    else if (event.key === 'Tab') continueText(`/${highlighted.command.name}`);
    else return false;
    event.preventDefault();
    return true;
  }

  const element = isOpen && card.current && (
    <SlashCommandPalette
      key="commands"
      id={listId}
      groups={groups}
      flat={entries}
      anchor={card.current}
      highlightIndex={highlightIndex}
      onSelect={run}
      onHighlightChange={setHighlightIndex}
      onClose={close}
    />
  );

  const listed = isOpen && entries.length > 0 ? { listId, rowId: `${listId}-${highlightIndex}` } : undefined;
  return {
    element,
    handleKey,
    listed,
    /** Call it with every new text: the list closes when the user goes elsewhere with their draft. */
    follow(text: string) {
      setTyped({ place, query: /^\/[^\s@]*$/.test(text) ? text.slice(1) : null });
      setHighlightIndex(0);
    },
  } satisfies TypingList & { follow(text: string): void };
}
