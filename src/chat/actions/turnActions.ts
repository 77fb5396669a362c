/*
 * Connects the store's actions for a turn with the functions that carry it out. Stopping settles
 * the reply in the store first and then aborts its stream, at once or after the cloud was asked.
 */
import { chatServices } from '../chatServices';
import type { GetChat, SetChat, TurnActions } from '../chatStoreTypes';
import { regenerateMessage } from '../turn/regenerateMessage';
import { mayBeCutOffFromCloud, outcomeOfStop } from '../turn/replySilence';
import { sendMessage } from '../turn/sendMessage';
import { settleReply } from '../turn/settleReply';

export function turnActions(set: SetChat, get: GetChat): TurnActions {
  return {
    sendMessage: (text, attachments, pastedBlocks, options) =>
      sendMessage(set, get, text, attachments, pastedBlocks, options),

    regenerateMessage: (messageId, model) => regenerateMessage(set, get, messageId, model),

    stopStreaming(conversationId = get().selectedConversationId ?? '') {
      const stream = get().streamingMap[conversationId];
      if (!stream) return;
      stream.desktopZibboActivity.stop();
      stream.settlePendingTitle();
      // Determined before settleReply, which is given the store to change.
      const isUncertain = mayBeCutOffFromCloud(get(), conversationId);
      const reply = settleReply(set, get, conversationId, stream, outcomeOfStop(get(), conversationId));
      // Only a reply that ended as 'stopped' and may have been cut off is worth confirming. The
      // stream is aborted even if the confirmation fails.
      if (!isUncertain || reply?.status !== 'stopped') return stream.abort();
      // Aborted only afterwards, because the cloud may finish the reply at once when the app disconnects.
      void chatServices()
        .confirmStop(reply)
        .finally(() => stream.abort());
    },
  };
}
