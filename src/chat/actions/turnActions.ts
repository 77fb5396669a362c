import type { GetChat, SetChat, TurnActions } from '../chatStoreTypes';
import { regenerateMessage } from '../turn/regenerateMessage';
import { outcomeOfStop } from '../turn/replySilence';
import { sendMessage } from '../turn/sendMessage';
import { settleReply } from '../turn/settleReply';

export function turnActions(set: SetChat, get: GetChat): TurnActions {
  return {
    sendMessage: (text, attachments, pastedBlocks, options) =>
      sendMessage(set, get, text, attachments, pastedBlocks, options),

    regenerateMessage: (assistantMessageId, model) => regenerateMessage(set, get, assistantMessageId, model),

    stopStreaming(conversationId = get().selectedConversationId ?? '') {
      const stream = get().streamingMap[conversationId];
      if (!stream) return;
      stream.desktopZibboActivity.stop();
      stream.settlePendingTitle();
      settleReply(set, get, conversationId, stream, outcomeOfStop(get(), conversationId));
      stream.abort();
    },
  };
}
