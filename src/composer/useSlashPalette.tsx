import { type ReactNode, type RefObject, useEffect, useState } from 'react';
import { groupSlashCommands, type RankedCommand, rankSlashCommands } from './toolbar/rankSlashCommands';
import { SlashCommandPalette } from './toolbar/SlashCommandPalette';
import { SLASH_COMMANDS, type SlashCommandContext } from './toolbar/slashCommands';
import { readSlashRecents, recordSlashRecent } from './toolbar/slashRecents';

interface SlashPaletteOptions {
  card: RefObject<HTMLElement | null>;
  isEnabled: boolean;
  /** Replaces the text of the composer and puts the caret behind it. */
  setText: (text: string) => void;
  context: SlashCommandContext;
}

/** A slash at the beginning of an empty composer opens a list of commands. */
export function useSlashPalette({ card, isEnabled, setText, context }: SlashPaletteOptions) {
  const [query, setQuery] = useState<string | null>(null);
  const [highlightIndex, setHighlightIndex] = useState(0);
  const [anchorRect, setAnchorRect] = useState<DOMRect | null>(null);
  const isOpen = isEnabled && query !== null;

  useEffect(() => {
    if (!isOpen) return;
    const measure = () => setAnchorRect(card.current?.getBoundingClientRect() ?? null);
    measure();
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, [isOpen, card]);

  const ranked = isOpen ? rankSlashCommands(SLASH_COMMANDS, query) : [];
  const groups = isOpen && query.trim() === '' ? groupSlashCommands(ranked, readSlashRecents()) : null;
  const entries = groups?.flatMap(({ items }) => items) ?? ranked;
  const close = () => setQuery(null);

  function run({ command }: RankedCommand) {
    close();
    setText('');
    recordSlashRecent(command.name);
    command.run(context);
  }

  /** Answers whether the palette used the key. */
  function handleKey(event: KeyboardEvent): boolean {
    if (!isOpen) return false;
    const highlighted = entries[highlightIndex] ?? entries[0];
    if (event.key === 'Escape') close();
    else if (!highlighted) return false;
    else if (event.key === 'ArrowDown') setHighlightIndex((highlightIndex + 1) % entries.length);
    else if (event.key === 'ArrowUp') setHighlightIndex((highlightIndex + entries.length - 1) % entries.length);
    else if (event.key === 'Enter' && !event.shiftKey) run(highlighted);
    else if (event.key === 'Tab') setText(`/${highlighted.command.name}`);
    else return false;
    event.preventDefault();
    return true;
  }

  const element: ReactNode = isOpen && anchorRect && (
    <SlashCommandPalette
      groups={groups}
      flat={entries}
      anchorRect={anchorRect}
      highlightIndex={highlightIndex}
      onSelect={run}
      onHighlightChange={setHighlightIndex}
      onClose={close}
    />
  );

  return {
    element,
    handleKey,
    /** Call it with every new text. */
    follow(text: string) {
      setQuery(/^\/[^\s@]*$/.test(text) ? text.slice(1) : null);
      setHighlightIndex(0);
    },
  };
}
