import { useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import type { Composer, TypingList } from '../composerContext';
import { useSuggestionList } from '../suggestions/useSuggestionList';
import { groupSlashCommands, type RankedCommand, rankSlashCommands } from './rankSlashCommands';
import { SlashCommandRow } from './SlashCommandRow';
import { SLASH_COMMANDS } from './slashCommands';
import { readSlashRecents, recordSlashRecent } from './slashRecents';

interface TextControls {
  /** Replaces the text of the composer. */
  setText: (text: string) => void;
  /** The same, and the user goes on writing behind it. */
  continueText: (text: string) => void;
}

/** A slash at the beginning of an empty composer opens a list of commands. */
export function useSlashPalette(composer: Composer, { setText, continueText }: TextControls) {
  const { t } = useLocale();
  const { card, place } = composer;
  const [typed, setTyped] = useState({ place, query: null as string | null });
  const query = typed.place === place && !composer.surface.isImageMode ? typed.query : null;
  const close = () => setTyped({ place, query: null });

  function run({ command }: RankedCommand) {
    close();
    // The text keeps the focus only until the command opens something.
    setText('');
    recordSlashRecent(command.name);
    command.run(composer);
  }

  const id = useId();
  const entries = query === null ? [] : listCommands(composer, query);
  const list = useSuggestionList({
    id,
    label: t('slash.category.commands'),
    anchor: card.current,
    query,
    suggestions: entries.map((entry, index) => ({
      id: `${id}-${index}`,
      heading: entry.titleKey && t(entry.titleKey),
      isOn: entry.command.getActive?.(),
      content: <SlashCommandRow entry={entry} />,
      description: t(entry.command.descriptionKey),
      onSelect: () => run(entry),
    })),
    emptyText: t('slash.no_results'),
    onTab: (index) => continueText(`/${entries[index]?.command.name}`),
    onClose: close,
  });
  return {
    ...list,
    /** Call it with every new text: the list closes when the user goes elsewhere with their draft. */
    follow: (text: string) => setTyped({ place, query: /^\/[^\s@]*$/.test(text) ? text.slice(1) : null }),
  } satisfies TypingList & { follow(text: string): void };
}

/** Best match first; without a query in groups, whose first entry has the title. */
function listCommands(composer: Composer, query: string) {
  const offered = SLASH_COMMANDS.filter(({ isOffered }) => isOffered?.(composer) ?? true);
  const ranked = rankSlashCommands(offered, query);
  const groups =
    query.trim() === '' ? groupSlashCommands(ranked, readSlashRecents()) : [{ titleKey: null, items: ranked }];
  return groups.flatMap(({ titleKey, items }) =>
    items.map((entry, index) => ({ ...entry, titleKey: index === 0 ? titleKey : null })),
  );
}
