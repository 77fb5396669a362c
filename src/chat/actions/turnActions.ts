import type { Attachment } from '../../foundation/records/attachment';
import type { ConnectorReference } from '../../foundation/records/connectorReference';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import type { GetChat, SetChat } from '../chatStore';
import { regenerateMessage } from '../turn/regenerateMessage';
import { sendMessage } from '../turn/sendMessage';
import { settleReply } from '../turn/settleReply';

export interface SendOptions {
  connectorReferences?: ConnectorReference[];
}

export interface TurnActions {
  /**
   * Sends the text to the current model in the selected or a new conversation, and completes when the reply has ended.
   * Nothing happens while that conversation already has a live reply.
   */
  sendMessage(
    text: string,
    attachments?: Attachment[],
    pastedBlocks?: PastedBlock[] | null,
    options?: SendOptions,
  ): Promise<void>;
  /** Has the question before a reply answered again, by the current or the given model. */
  regenerateMessage(assistantMessageId: string, model?: ModelDescriptor): Promise<void>;
  /** Ends the live reply of the given, else of the selected conversation; the text so far stays. */
  stopStreaming(conversationId?: string): void;
}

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
      settleReply(set, get, conversationId, stream, { status: 'stopped' });
      stream.abort();
    },
  };
}
