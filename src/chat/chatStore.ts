import { create } from 'zustand';
import { type ConversationActions, conversationActions } from './actions/conversationActions';
import { type MessageActions, messageActions } from './actions/messageActions';
import { type ModelActions, modelActions } from './actions/modelActions';
import { type PanelActions, panelActions } from './actions/panelActions';
import { type ProjectActions, projectActions } from './actions/projectActions';
import { type ProjectFileActions, projectFileActions } from './actions/projectFileActions';
import { type RemoteActions, remoteActions } from './actions/remoteActions';
import { type SurfaceActions, surfaceActions } from './actions/surfaceActions';
import { type TurnActions, turnActions } from './actions/turnActions';
import { type ChatSelectors, chatSelectors } from './chatSelectors';
import type { ChatState } from './chatState';
import { initialChatState } from './initialChatState';

export interface ChatStore
  extends ChatState,
    ChatSelectors,
    SurfaceActions,
    ModelActions,
    PanelActions,
    ConversationActions,
    TurnActions,
    MessageActions,
    ProjectActions,
    ProjectFileActions,
    RemoteActions {}

/** The conversations of the signed-in account, what the main area shows, and the replies that stream right now. */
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

export type GetChat = () => ChatStore;
export type SetChat = (change: Partial<ChatStore> | ((state: ChatStore) => Partial<ChatStore>)) => void;
