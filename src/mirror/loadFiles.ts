import { attachmentKind } from '../../common/attachmentKind';
import { useChatStore } from '../chat/chatStore';
import { readAttachedFile } from '../foundation/attachments/attachedFiles';
import { blobToDataUrl, dataUrlToBytes } from '../foundation/attachments/dataUrl';
import type { Attachment } from '../foundation/records/attachment';
import type { Message } from '../foundation/records/message';
import { dbService } from '../persistence/dbService';
import { persistFiles } from './persistFiles';
import { isMessagePersisted, markMessagesPersisted } from './persistMessages';

/**
 * The largest files come without their content when their messages are read, and so do all of a conversation with many.
 * Here it follows, one file at a time, the latest first: that is where a conversation opens.
 */
export async function loadFiles(messages: readonly Message[]): Promise<void> {
  for (const { id, attachments } of messages.toReversed()) {
    for (const attachment of attachments.filter(({ url }) => url === '')) {
      const url = (await readFile(id, attachment)) ?? (await recoverFile(id, attachment));
      if (url) showFile(id, { ...attachment, url });
    }
  }
}

/** The address under which the page has the content; null for a file that was lost. */
async function readFile(messageId: string, { id, mimeType }: Attachment): Promise<string | null> {
  const isImage = attachmentKind(mimeType) === 'image';
  const parts: (string | Uint8Array<ArrayBuffer>)[] = [];
  for (let isLast = false; !isLast; ) {
    const part = await dbService.messages.readFilePart(messageId, id, parts.length === 0);
    if (part.base64 === '') return null;
    parts.push(isImage ? part.base64 : dataUrlToBytes(`data:;base64,${part.base64}`));
    isLast = part.isLast;
  }
  // Models are sent the address of an image as it is, and could not read one of this page.
  if (isImage) return `data:${mimeType};base64,${parts.join('')}`;
  return URL.createObjectURL(new Blob(parts, { type: mimeType }));
}

/** The app can end before a message has been stored with its files. Their content is still where it was put when attached. */
async function recoverFile(messageId: string, attachment: Attachment): Promise<string | null> {
  const content = await readAttachedFile(attachment.id);
  if (!content) return null;
  const isImage = attachmentKind(attachment.mimeType) === 'image';
  const url = isImage ? await blobToDataUrl(content) : URL.createObjectURL(content);
  persistFiles(messageId, [{ ...attachment, url }]);
  return url;
}

/** Also in branches of the conversation: one that was made before the file was here would be stored without it. */
function showFile(messageId: string, file: Attachment): void {
  const isMissing = ({ id, url }: Attachment) => id === file.id && url === '';
  const lacksFile = (message: Message) => message.attachments.some(isMissing);

  function complete(message: Message): Message {
    if (!lacksFile(message)) return message;
    const changed = { ...message, attachments: message.attachments.map((it) => (isMissing(it) ? file : it)) };
    if (message.id === messageId && isMessagePersisted(message)) markMessagesPersisted([changed]);
    return changed;
  }

  const { messagesMap } = useChatStore.getState();
  const changed = Object.entries(messagesMap)
    .filter(([, messages]) => messages.some(lacksFile))
    .map(([conversationId, messages]) => [conversationId, messages.map(complete)]);
  useChatStore.setState({ messagesMap: { ...messagesMap, ...Object.fromEntries(changed) } });
}
