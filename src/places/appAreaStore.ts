import { create } from 'zustand';

export type MessagesListSection = 'inbox' | 'unread' | 'requests' | 'contacts' | 'archived';

/** What the Messages area shows. */
export type MessagesLocation =
  | { kind: 'section'; section: MessagesListSection }
  | { kind: 'agents' }
  | { kind: 'agent'; agentId: string }
  | { kind: 'thread'; conversationId: string };

interface AppAreaState {
  /** "workspace" is the chat and the pages around it. */
  area: 'workspace' | 'messages';
  messagesLocation: MessagesLocation;
  /** The list that was open last, for returning from a thread. */
  messagesListSection: MessagesListSection;
  openWorkspace(): void;
  /** Without a location, shows what was open last. */
  openMessages(location?: MessagesLocation): void;
  reset(): void;
}

const AT_START = {
  area: 'workspace',
  messagesLocation: { kind: 'section', section: 'inbox' },
  messagesListSection: 'inbox',
} satisfies Partial<AppAreaState>;

export const useAppAreaStore = create<AppAreaState>()((set) => ({
  ...AT_START,
  openWorkspace: () => set({ area: 'workspace' }),
  openMessages: (location) =>
    set({
      area: 'messages',
      ...(location && { messagesLocation: location }),
      ...(location?.kind === 'section' && { messagesListSection: location.section }),
    }),
  reset: () => set(AT_START),
}));
