import { useChatStore } from '../../chat/chatStore';
import { useCommitteeStore } from '../../committee/committeeStore';
import type { LabelKey } from '../../i18n/translate';
import type { AppIconName } from '../../kit/icons/AppIcon';
import { openSettings } from '../../places/openSettings';
import type { Composer } from '../composerContext';
import { toggleWebSearch } from '../toolbar/toggleWebSearch';

export interface SlashCommand {
  /** Also what the user types after the slash. */
  name: string;
  aliases: readonly string[];
  icon: AppIconName;
  labelKey: LabelKey;
  descriptionKey: LabelKey;
  category: 'commands' | 'settings';
  /** Default: always offered. */
  isOffered?(composer: Composer): boolean;
  /** For a command that is a switch: whether it is on. */
  getActive?(): boolean;
  /** Called with the composer in which the command was typed. */
  run(composer: Composer): void;
}

export const SLASH_COMMANDS: readonly SlashCommand[] = [
  {
    name: 'files',
    aliases: ['attach', 'upload'],
    icon: 'file',
    labelKey: 'slash.cmd.files',
    descriptionKey: 'slash.cmd.files_desc',
    category: 'commands',
    run: ({ openFilePicker }) => openFilePicker(),
  },
  {
    name: 'apps',
    aliases: ['connectors', 'notion'],
    icon: 'connectors',
    labelKey: 'slash.cmd.apps',
    descriptionKey: 'slash.cmd.apps_desc',
    category: 'commands',
    isOffered: ({ apps }) => apps !== null,
    run: ({ openConnectorPicker }) => openConnectorPicker(),
  },
  {
    name: 'web',
    aliases: ['ws', 'search', 'internet'],
    icon: 'globe',
    labelKey: 'slash.cmd.web',
    descriptionKey: 'slash.cmd.web_desc',
    category: 'commands',
    getActive: () => useChatStore.getState().webSearchEnabled,
    run: ({ surface }) => toggleWebSearch(surface),
  },
  {
    name: 'committee',
    aliases: ['compare', 'multi'],
    icon: 'scale',
    labelKey: 'slash.cmd.committee',
    descriptionKey: 'slash.cmd.committee_desc',
    category: 'commands',
    getActive: () => useCommitteeStore.getState().isCommitteeMode,
    run() {
      const { isCommitteeMode, setCommitteeMode } = useCommitteeStore.getState();
      setCommitteeMode(!isCommitteeMode);
    },
  },
  {
    name: 'clear',
    aliases: ['new', 'fresh'],
    icon: 'compose',
    labelKey: 'slash.cmd.clear',
    descriptionKey: 'slash.cmd.clear_desc',
    category: 'commands',
    run() {
      // Every new chat starts with a single model.
      useCommitteeStore.getState().setCommitteeMode(false);
      useChatStore.getState().deselectConversation();
    },
  },
  {
    name: 'settings',
    aliases: ['prefs', 'preferences'],
    icon: 'settings',
    labelKey: 'slash.settings.settings',
    descriptionKey: 'slash.settings.settings_desc',
    category: 'settings',
    run: () => openSettings('general'),
  },
  {
    name: 'apikey',
    aliases: ['keys', 'models', 'byok'],
    icon: 'key',
    labelKey: 'slash.settings.apikey',
    descriptionKey: 'slash.settings.apikey_desc',
    category: 'settings',
    run: () => openSettings('models'),
  },
  {
    name: 'theme',
    aliases: ['dark', 'light', 'appearance'],
    icon: 'palette',
    labelKey: 'slash.settings.theme',
    descriptionKey: 'slash.settings.theme_desc',
    category: 'settings',
    run: () => openSettings('appearance', 'display'),
  },
];
