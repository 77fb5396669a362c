import { type LabelKey, t } from '../../i18n/translate';
import { fuzzyMatch } from '../suggestions/fuzzyMatch';
import type { SlashCommand } from './slashCommands';

export interface RankedCommand {
  command: SlashCommand;
  score: number;
  /** The matched characters, if the match was in the label or the name. */
  labelIndices?: number[];
  nameIndices?: number[];
}

interface CommandGroup {
  titleKey: LabelKey;
  items: RankedCommand[];
}

const MAX_RECENT_SHOWN = 3;

/** Returns the matching commands, the best one first. Without a query, returns all commands in their own order. */
export function rankSlashCommands(commands: readonly SlashCommand[], query: string): RankedCommand[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return commands.map((command) => ({ command, score: 0 }));
  return commands
    .map((command) => rankCommand(command, wanted))
    .filter((ranked) => ranked !== null)
    .sort((a, b) => b.score - a.score);
}

function rankCommand(command: SlashCommand, query: string): RankedCommand | null {
  const fields = [
    { text: command.name, weight: 1, highlight: 'nameIndices' },
    ...command.aliases.map((text) => ({ text, weight: 0.95, highlight: null })),
    { text: t(command.labelKey), weight: 0.9, highlight: 'labelIndices' },
    { text: t(command.descriptionKey), weight: 0.4, highlight: null },
  ] as const;

  let best: RankedCommand | null = null;
  for (const { text, weight, highlight } of fields) {
    const match = fuzzyMatch(query, text);
    if (!match || (best && match.score * weight <= best.score)) continue;
    best = { command, score: match.score * weight, ...(highlight && { [highlight]: match.indices }) };
  }
  return best;
}

/** Groups the commands for the list without a query. A recent command is in the recent group and in its category. */
export function groupSlashCommands(commands: readonly RankedCommand[], recentNames: readonly string[]): CommandGroup[] {
  const recent = recentNames
    .map((name) => commands.find(({ command }) => command.name === name))
    .filter((entry) => entry !== undefined)
    .slice(0, MAX_RECENT_SHOWN);
  const ofCategory = (category: SlashCommand['category']) =>
    commands.filter(({ command }) => command.category === category);
  const groups: CommandGroup[] = [
    { titleKey: 'slash.category.recent', items: recent },
    { titleKey: 'slash.category.commands', items: ofCategory('commands') },
    { titleKey: 'slash.category.settings', items: ofCategory('settings') },
  ];
  return groups.filter(({ items }) => items.length > 0);
}
