/*
 * Applies changes to conversations and messages that were made elsewhere to the store. Updates for
 * conversations or messages that the store doesn't hold are mostly ignored, except that an upsert
 * adds a new conversation, or a new message to a loaded list. A deletion also ends the reply that
 * is streaming into the conversation.
 */
import { compareMessages } from '../../foundation/messageParts/compareMessages';
import type { ChatState } from '../chatState';
import type { GetChat, RemoteActions, SetChat } from '../chatStoreTypes';
import { patchConversation } from '../patchConversation';
import { abortStreams } from '../turn/activeStreams';
import { afterDeletion } from './afterDeletion';
import { withoutConversations } from './withoutConversations';

export function remoteActions(set: SetChat, get: GetChat): RemoteActions {
  return {
    applyRemoteConversationPatch(conversationId, patch, updatedAt) {
      const conversation = get().conversations.find((it) => it.id === conversationId);
      if (!conversation) return;
      // The patch is applied in any case, but updatedAt never moves back to an earlier time.
      const isNewer = updatedAt !== undefined && updatedAt > conversation.updatedAt;
      // Undefined means that the patch doesn't concern the instructions. Null means they were
      // cleared, and is stored in the map as an empty string.
      const { systemPrompt } = patch;
      set((state) => ({
        ...patchConversation(state, conversationId, { ...patch, ...(isNewer && { updatedAt }) }),
        ...(systemPrompt !== undefined && withContext(state, conversationId, systemPrompt)),
      }));
    },

    upsertRemoteConversation: (conversation) =>
      set((state) => {
        const { id, systemPrompt } = conversation;
        const known = state.conversations.find((it) => it.id === id);
        // A notebook link known here wins over the incoming one, even if they differ.
        const merged = { ...conversation, notebookId: known?.notebookId ?? conversation.notebookId ?? null };
        return {
          conversations: known
            ? state.conversations.map((it) => (it === known ? merged : it))
            : [merged, ...state.conversations],
          ...((systemPrompt || state.conversationContextMap[id]) && withContext(state, id, systemPrompt)),
        };
      }),

    applyRemoteConversationDelete(conversationId) {
      // Read before the update, which removes the entry from streamingMap. Afterwards there would
      // be nothing left to abort.
      const stream = get().streamingMap[conversationId];
      set((state) => ({
        ...withoutConversations(state, [conversationId]),
        ...afterDeletion(state, conversationId),
      }));
      abortStreams([stream]);
    },

    upsertRemoteMessage: (message) =>
      set((state) => {
        const { id, conversationId } = message;
        const messages = state.messagesMap[conversationId];
        const local = messages?.find((it) => it.id === id);
        // The reply being written here is ahead of the incoming copy, which would overwrite it. A
        // message that merely has the status 'streaming', without a stream of its own here, is
        // replaced.
        const isStreamingHere =
          local?.status === 'streaming' && state.streamingMap[conversationId]?.assistantMessageId === id;
        if (!messages || isStreamingHere) return {};
        // Sorted again after a replacement, too: the cloud's copy of a reply has a slightly later time than ours.
        const updated = local ? messages.map((it) => (it === local ? message : it)) : [...messages, message];
        // Sorting in place is fine, because `updated` is a new array in both cases and not the one
        // in the store.
        return { messagesMap: { ...state.messagesMap, [conversationId]: updated.sort(compareMessages) } };
      }),

    // Without a conversation id, the loaded lists are searched for the message. If none contains
    // it, the state stays the same.
    removeRemoteMessage: (messageId, conversationId) =>
      set((state) => {
        const id =
          conversationId ??
          Object.keys(state.messagesMap).find((it) => state.messagesMap[it]?.some(({ id }) => id === messageId));
        const messages = id && state.messagesMap[id];
        if (!messages) return {};
        return { messagesMap: { ...state.messagesMap, [id]: messages.filter((it) => it.id !== messageId) } };
      }),

    setWebHistoryStatus: (webHistoryStatus) => set({ webHistoryStatus }),
  };
}

/**
 * Updates the instructions in the map, too, because they override the record. Otherwise instructions that were cleared
 * on another device would still apply.
 */
function withContext(
  { conversationContextMap }: ChatState,
  conversationId: string,
  systemPrompt: string | null,
): Pick<ChatState, 'conversationContextMap'> {
  return { conversationContextMap: { ...conversationContextMap, [conversationId]: systemPrompt ?? '' } };
}
