import { isStoredFileUrl, storedFileUrl } from '../../common/storedFileUrl';
import { useChatStore } from '../chat/chatStore';
import type { Attachment } from '../foundation/records/attachment';
import type { Message } from '../foundation/records/message';
import { isFileStored } from './persistFiles';
import { isMessagePersisted, markMessagesPersisted } from './persistMessages';

/**
 * Removes the content of a conversation's files from the memory, if the database has it. From then on, each file is
 * loaded when it is needed.
 */
export function releaseFiles(conversationId: string): void {
  const messages = useChatStore.getState().messagesMap[conversationId];
  if (!messages) return;
  const released = messages.map(withoutFiles);
  if (released.every((message, index) => message === messages[index])) return;
  useChatStore.setState(({ messagesMap }) => ({ messagesMap: { ...messagesMap, [conversationId]: released } }));
}

function withoutFiles(message: Message): Message {
  const { id, attachments } = message;
  const isReleasable = (file: Attachment) => !isStoredFileUrl(file.url) && isFileStored(id, file.id);
  if (!isMessagePersisted(message) || !attachments.some(isReleasable)) return message;
  const released = {
    ...message,
    attachments: attachments.map((file) => (isReleasable(file) ? { ...file, url: storedFileUrl(id, file.id) } : file)),
  };
  markMessagesPersisted([released]);
  return released;
}
