import { type ComponentType, type LazyExoticComponent, lazy } from 'react';
import type { NewChatSurface } from '../chat/chatState';
import type { DestinationView } from './navigation/routes';
import type { SettingsPageId } from './openSettings';

// Everything that other folders draw into the main window. The shell knows where each screen goes, and whatever leads
// to one, such as its row in the sidebar, appears when the screen is listed here.

type Screen<Props = object> = LazyExoticComponent<ComponentType<Props>>;

export interface SettingsScreenProps {
  open: boolean;
  onClose: () => void;
  onOpenFileLibrary: () => void;
  initialPage: SettingsPageId;
  initialSection?: string;
}

export interface GlobalSearchProps {
  open: boolean;
  onClose: () => void;
  onOpenSettings: () => void;
  onNavigate: () => void;
}

interface Screens {
  /** The open conversation, and what stands around it in the main column. */
  ConversationView?: Screen;
  ConversationIndex?: Screen;
  RightRail?: Screen<{ isMobile: boolean }>;
  /** Beside the main column; each shows itself when the chat store has something for it. */
  sidePanels: Record<string, Screen>;
  SettingsScreen?: Screen<SettingsScreenProps>;
  GlobalSearch?: Screen<GlobalSearchProps>;
  /** Over everything; each shows itself from a store of its own. */
  dialogs: Record<string, Screen>;
}

export const SCREENS: Screens = {
  ConversationView: load(() => import('../workspace/conversation/ConversationView'), 'ConversationView'),
  sidePanels: {},
  SettingsScreen: load(() => import('../settings/SettingsScreen'), 'SettingsScreen'),
  dialogs: {},
};

/** Comes from the disk while the local profile still opens, since it is what most starts show first. */
const welcomeScreen = import('../workspace/conversation/WelcomeScreen');

/** What fills the main column while no conversation is open. */
export const NEW_CHAT_PAGES: Partial<Record<NewChatSurface | 'anonymous', Screen>> = {
  home: load(() => welcomeScreen, 'WelcomeScreen'),
  blank: load(() => import('../workspace/conversation/BlankChatView'), 'BlankChatView'),
  anonymous: load(() => import('./layout/IncognitoWelcome'), 'IncognitoWelcome'),
};

/** What fills it in place of a conversation. */
export const DESTINATION_PAGES: Partial<Record<DestinationView, Screen>> = {
  'all-chats': load(() => import('../workspace/pages/AllThreadsPage'), 'AllThreadsPage'),
};

export function hasDestinationPage(view: string): view is DestinationView {
  return view in DESTINATION_PAGES;
}

function load<Name extends string, Props>(
  importFile: () => Promise<Record<Name, ComponentType<Props>>>,
  name: Name,
): Screen<Props> {
  return lazy(async () => ({ default: (await importFile())[name] }));
}
