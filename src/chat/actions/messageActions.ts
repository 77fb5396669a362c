import type { Attachment } from '../../foundation/records/attachment';
import type { Conversation } from '../../foundation/records/conversation';
import type { ModelDescriptor } from '../../foundation/records/model';
import type { PastedBlock } from '../../foundation/records/pastedBlock';
import type { GetChat, SetChat } from '../chatStore';
import type { SendOptions } from './turnActions';

export interface AddUserMessageOptions extends SendOptions {
  conversationId?: string;
  storageScope?: Conversation['storageScope'];
  kind?: Conversation['kind'];
}

export interface MessageActions {
  /**
   * Adds a question that is answered elsewhere; answers the conversation's id. Throws when the given conversation is
   * gone or of another scope or kind.
   */
  addUserMessageOnly(
    text: string,
    attachments?: Attachment[],
    pastedBlocks?: PastedBlock[] | null,
    options?: AddUserMessageOptions,
  ): string;
  /** For a conversation that got its first question through `addUserMessageOnly`. */
  generateTitleForFirstMessage(conversationId: string, text: string, model?: ModelDescriptor): void;
  /** Adds a finished reply once; answers its id. */
  addCompletedAssistantMessage(conversationId: string, content: string, modelId: string, messageId?: string): string;
  addAssistantMessage(content: string, modelId: string): void;
  editMessage(conversationId: string, messageId: string, content: string): void;
  /** The message comes back, with a toast, when it can't be deleted. */
  deleteMessage(conversationId: string, messageId: string): void;
}

export function messageActions(_set: SetChat, _get: GetChat): MessageActions {
  const notBuilt = (name: string) => () => {
    throw new Error(`${name} is not built yet`);
  };
  return {
    addUserMessageOnly: notBuilt('addUserMessageOnly'),
    generateTitleForFirstMessage: notBuilt('generateTitleForFirstMessage'),
    addCompletedAssistantMessage: notBuilt('addCompletedAssistantMessage'),
    addAssistantMessage: notBuilt('addAssistantMessage'),
    editMessage: notBuilt('editMessage'),
    deleteMessage: notBuilt('deleteMessage'),
  };
}
