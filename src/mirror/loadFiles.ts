import { useChatStore } from '../chat/chatStore';
import { dataUrlToBytes } from '../foundation/dataUrl';
import type { Attachment } from '../foundation/records/attachment';
import type { Message } from '../foundation/records/message';
import { dbService } from '../persistence/dbService';
import { isMessagePersisted, markMessagesPersisted } from './persistMessages';
import { withRemoteConversationApply } from './remoteApply';

/** The largest files come without their content when their messages are read. Here it follows, one file at a time. */
export async function loadFiles(messages: readonly Message[]): Promise<void> {
  for (const { id, conversationId, attachments } of messages) {
    for (const attachment of attachments.filter(({ url }) => url === '')) {
      const url = await readFile(id, attachment);
      if (url) showFile(conversationId, id, { ...attachment, url });
    }
  }
}

/** The address under which the page has the content; null for a file that was lost. */
async function readFile(messageId: string, { id, mimeType }: Attachment): Promise<string | null> {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  for (let isLast = false; !isLast; ) {
    const part = await dbService.messages.readFilePart(messageId, id, parts.length === 0);
    if (part.base64 === '') return null;
    parts.push(dataUrlToBytes(`data:;base64,${part.base64}`));
    isLast = part.isLast;
  }
  return URL.createObjectURL(new Blob(parts, { type: mimeType }));
}

function showFile(conversationId: string, messageId: string, file: Attachment): void {
  const messages = useChatStore.getState().messagesMap[conversationId] ?? [];
  const message = messages.find(({ id }) => id === messageId);
  if (!message) return;
  const attachments = message.attachments.map((it) => (it.id === file.id && it.url === '' ? file : it));
  const changed = { ...message, attachments };
  if (isMessagePersisted(message)) markMessagesPersisted([changed]);
  withRemoteConversationApply(() =>
    useChatStore.setState(({ messagesMap }) => ({
      messagesMap: { ...messagesMap, [conversationId]: messages.with(messages.indexOf(message), changed) },
    })),
  );
}
