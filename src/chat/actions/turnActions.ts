import type { Attachment } from '../../foundation/records/attachment';
import type { ConnectorReference } from '../../foundation/records/connectorReference';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import type { GetChat, SetChat } from '../chatStore';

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

export function turnActions(_set: SetChat, _get: GetChat): TurnActions {
  return {
    async sendMessage() {
      throw new Error('sendMessage is not built yet');
    },
    async regenerateMessage() {
      throw new Error('regenerateMessage is not built yet');
    },
    stopStreaming() {
      throw new Error('stopStreaming is not built yet');
    },
  };
}
