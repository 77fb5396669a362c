import { createRandomId, nowIso } from '../../foundation/ids';
import { appendMessages } from '../appendMessages';
import type { AddUserMessageOptions, GetChat, MessageActions, SetChat } from '../chatStoreTypes';
import { isDefaultTitle, placeholderTitle, titleSources } from '../context/titles';
import { newMessage, newQuestion, timeAfter } from '../messageRecords';
import { replaceMessage } from '../replaceMessage';
import { startTitle } from '../turn/turnTitle';
import { deleteMessage } from './deleteMessage';

export function messageActions(set: SetChat, get: GetChat): MessageActions {
  return {
    addUserMessageOnly(text, attachments = [], pastedBlocks = null, options = {}) {
      const conversationId = conversationForMessage(get, options);
      const earlier = get().messagesMap[conversationId];
      const createdAt = nowIso(timeAfter(earlier));
      const facts = { conversationId, content: text, attachments, pastedBlocks, createdAt };
      const message = newQuestion(facts, options.connectorReferences, { models: options.models, earlier });
      set((state) => {
        // The message count includes messages that aren't loaded yet.
        const isUntitled = state.conversations.some(
          (it) => it.id === conversationId && it.messageCount === 0 && isDefaultTitle(it.title),
        );
        const title = placeholderTitle(titleSources(text, pastedBlocks).titleSource);
        return appendMessages(state, conversationId, [message], {
          updatedAt: message.createdAt,
          ...(isUntitled && { title }),
        });
      });
      return conversationId;
    },

    generateTitleForFirstMessage(conversationId, text, model = get().currentModel) {
      const { conversations, messagesMap, titleGenerationMap } = get();
      const questions = messagesMap[conversationId]?.filter((it) => it.role === 'user') ?? [];
      if (questions.length !== 1 || titleGenerationMap[conversationId] || !text.trim()) return;
      // The text of an ephemeral conversation is sent only to the models that answer it.
      if (conversations.some((it) => it.id === conversationId && it.ephemeral)) return;
      startTitle(set, get, conversationId, model, { text, placeholder: placeholderTitle(text), pdfNames: [] });
    },

    addCompletedAssistantMessage(conversationId, content, modelId, messageId = createRandomId()) {
      const createdAt = nowIso(timeAfter(get().messagesMap[conversationId]));
      const message = newMessage({ id: messageId, conversationId, role: 'assistant', content, modelId, createdAt });
      set((state) =>
        state.messagesMap[conversationId]?.some((it) => it.id === messageId)
          ? {}
          : appendMessages(state, conversationId, [message], { updatedAt: createdAt }),
      );
      return messageId;
    },

    addAssistantMessage(content, modelId) {
      const { selectedConversationId, addCompletedAssistantMessage } = get();
      if (selectedConversationId) addCompletedAssistantMessage(selectedConversationId, content, modelId);
    },

    editMessage: (conversationId, messageId, content) =>
      set((state) => {
        const message = state.messagesMap[conversationId]?.find((it) => it.id === messageId);
        // Pasted blocks and references are ranges of the old text.
        return message
          ? replaceMessage(state, { ...message, content, pastedBlocks: null, connectorReferences: null })
          : {};
      }),

    deleteMessage: (conversationId, messageId) => void deleteMessage(set, get, conversationId, messageId),
  };
}

function conversationForMessage(get: GetChat, options: AddUserMessageOptions): string {
  const { conversationId, storageScope, kind } = options;
  const { conversations, selectedConversationId, anonymousMode, createConversation } = get();
  const target = conversations.find((it) => it.id === (conversationId ?? selectedConversationId));
  const matches =
    (storageScope === undefined || target?.storageScope === storageScope) &&
    (kind === undefined || (target?.kind ?? 'chat') === kind);
  if (conversationId && !target) throw new Error('The target conversation is no longer available');
  if (conversationId && !matches) throw new Error('The target conversation does not match this message');
  if (target && matches) return target.id;
  return createConversation({
    // A conversation that never leaves this device may be kept, even in anonymous mode.
    ephemeral: storageScope !== 'device' && anonymousMode,
    storageScope,
    kind,
    preserveOrderedListComposerExpansion: true,
  });
}
