/*
 * Controls what is shown beside the conversation and which long replies are collapsed. The right
 * panel tab, the sources and the artifact exclude each other: opening one clears the other two in
 * the same store update. Leaving a chat closes its panels through the same setters.
 */
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { ChatState } from '../chatState';
import type { GetChat, PanelActions, SetChat } from '../chatStoreTypes';
import { markHintSeen } from '../hints';
import { INFO_PANEL_HINT } from '../initialChatState';
import { longRepliesToCollapse } from './longReplies';

export function panelActions(set: SetChat, get: GetChat): PanelActions {
  return {
    // Null only closes the artifact: spreading null adds no keys, so the other two panels stay as
    // they are.
    setOpenArtifact: (openArtifact) =>
      set({ openArtifact, ...(openArtifact && { rightPanelTab: null, sourcesPanelMessageId: null }) }),

    setSourcesPanel: (sourcesPanelMessageId) =>
      set({ sourcesPanelMessageId, ...(sourcesPanelMessageId && { rightPanelTab: null, openArtifact: null }) }),

    setRightPanelTab(rightPanelTab) {
      if (rightPanelTab === 'info') {
        markHintSeen(INFO_PANEL_HINT);
        set({ hasDiscoveredInfoPanel: true });
      }
      set({ rightPanelTab, ...(rightPanelTab && { openArtifact: null, sourcesPanelMessageId: null }) });
    },

    toggleRightEdgePanels() {
      const { rightPanelTab, sourcesPanelMessageId, openArtifact, setRightPanelTab } = get();
      if (rightPanelTab || sourcesPanelMessageId || openArtifact) {
        set({ rightPanelTab: null, sourcesPanelMessageId: null, openArtifact: null });
      } else {
        // Goes through the setter, so that opening the panel this way also marks its hint as seen.
        setRightPanelTab('info');
      }
    },

    toggleMessageCollapsed: (messageId) =>
      set((state) => {
        // An expanded message loses its key instead of getting false, so the map holds collapsed
        // ids only.
        const { [messageId]: wasCollapsed, ...others } = state.collapsedMessageIds;
        return { collapsedMessageIds: wasCollapsed ? others : { ...others, [messageId]: true } };
      }),

    sweepCollapseLongReplies(conversationId, keepLast) {
      if (!useAppSettingsStore.getState().autoCollapseLongReplies) return;
      const { messagesMap, collapsedMessageIds } = get();
      const ids = longRepliesToCollapse(messagesMap[conversationId] ?? [], keepLast);
      // Also returns for an empty list, so the store isn't updated without need.
      if (ids.every((id) => collapsedMessageIds[id])) return;
      const added = Object.fromEntries(ids.map((id) => [id, true as const]));
      set((state) => ({ collapsedMessageIds: { ...state.collapsedMessageIds, ...added } }));
    },
  };
}

/**
 * Closes the artifact or the sources of a chat when the user leaves it. Otherwise they would cover the next one, which
 * Quick Ask or the search may have opened.
 */
export function closePanelsOfLeftChat(
  state: ChatState & PanelActions,
  { selectedConversationId: left }: ChatState,
): void {
  const { openArtifact, selectedConversationId: id, sourcesPanelMessageId } = state;
  if (id === left) return;
  // An artifact that already belongs to the newly selected chat stays open.
  if (openArtifact && openArtifact.conversationId !== id) state.setOpenArtifact(null);
  if (sourcesPanelMessageId) state.setSourcesPanel(null);
}
