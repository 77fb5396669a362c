/*
 * Builds the single chat store by spreading the initial state, the selectors and the groups of
 * actions into one object. The groups share `set` and `get`, so each can read and change the whole
 * state. If two used the same name, the later one would win.
 */
import { create } from 'zustand';
import { conversationActions } from './actions/conversationActions';
import { messageActions } from './actions/messageActions';
import { modelActions } from './actions/modelActions';
import { closePanelsOfLeftChat, panelActions } from './actions/panelActions';
import { projectActions } from './actions/projectActions';
import { projectFileActions } from './actions/projectFileActions';
import { remoteActions } from './actions/remoteActions';
import { surfaceActions } from './actions/surfaceActions';
import { turnActions } from './actions/turnActions';
import { chatSelectors } from './chatSelectors';
import type { ChatStore } from './chatStoreTypes';
import { initialChatState } from './initialChatState';

/** The conversations of the signed-in account, what the main area shows, and the replies that are streaming. */
export const useChatStore = create<ChatStore>()((set, get) => ({
  ...initialChatState(),
  ...chatSelectors(get),
  ...surfaceActions(set, get),
  ...modelActions(set, get),
  ...panelActions(set, get),
  ...conversationActions(set, get),
  ...turnActions(set, get),
  ...messageActions(set, get),
  ...projectActions(set, get),
  ...projectFileActions(set, get),
  ...remoteActions(set, get),
}));

// Zustand calls this after each change with the new and the previous state, even for a direct
// `setState`.
useChatStore.subscribe(closePanelsOfLeftChat);
