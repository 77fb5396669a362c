import { withTimeLimit } from '../foundation/async/withTimeLimit';
import { forgetAttachedFile } from '../foundation/attachments/attachedFiles';
import { blobToDataUrl } from '../foundation/attachments/dataUrl';
import type { Attachment } from '../foundation/records/attachment';
import { createTaskChain } from '../persistence/createTaskChain';
import { dbService } from '../persistence/dbService';
import { CALL_LIMIT_MS, createWriteQueue } from './createWriteQueue';
import { isWebAddress } from './rows/messageToServerRow';

/** Small enough to let other writes pass in between. Texts in base64 can be put together only from multiples of three bytes. */
const PART_LENGTH = 3 * 128 * 1024;

/** A file goes in many calls, each of which has its own limit. */
const FILE_LIMIT_MS = 3_600_000;

interface FileOfMessage {
  messageId: string;
  attachment: Attachment;
}

/** The attachments as they are stored with their message, which waits for no file: what has no address yet follows. */
export function withoutLocalContent(attachments: readonly Attachment[]): Attachment[] {
  return attachments.map((attachment) => (isWebAddress(attachment.url) ? attachment : { ...attachment, url: '' }));
}

/** Stores the content of the files that are only on this device. Their message must be stored already. */
export function persistFiles(messageId: string, attachments: readonly Attachment[]): void {
  for (const attachment of attachments) {
    if (attachment.url && !isWebAddress(attachment.url)) {
      fileQueue.add(`${messageId} ${attachment.id}`, { messageId, attachment });
    }
  }
}

const fileQueue = createWriteQueue<FileOfMessage>('file', createTaskChain(), storeFile, FILE_LIMIT_MS);

async function storeFile(_: string, { messageId, attachment }: FileOfMessage): Promise<void> {
  const parts = readParts(attachment);
  let part = await parts.next();
  if (part.done) return;
  for (let index = 0; !part.done; index++) {
    const stored = dbService.messages.storeFilePart({ messageId, fileId: attachment.id, index, ...part.value });
    // The next one is read while this one is on its way.
    [part] = await Promise.all([parts.next(), withTimeLimit(stored, CALL_LIMIT_MS, 'The host does not answer')]);
  }
  await forgetAttachedFile(attachment.id);
}

/** The content as a `data:` address, piece by piece. */
async function* readParts({ url, fileName }: Attachment): AsyncGenerator<{ text: string; isLast: boolean }> {
  if (!url.startsWith('blob:')) {
    for (let start = 0; start < url.length; start += PART_LENGTH) {
      yield { text: url.slice(start, start + PART_LENGTH), isLast: start + PART_LENGTH >= url.length };
    }
    return;
  }
  const file = await fetch(url)
    .then((reply) => reply.blob())
    .catch((error: unknown) => {
      // The page has let go of it, so trying again would not bring it back.
      console.warn(`[db-sync] Could not read the attachment ${fileName}:`, error);
      return null;
    });
  for (let start = 0; file && start < Math.max(file.size, 1); start += PART_LENGTH) {
    const part = await blobToDataUrl(file.slice(start, start + PART_LENGTH, file.type));
    const text = start === 0 ? part : part.slice(part.indexOf(',') + 1);
    yield { text, isLast: start + PART_LENGTH >= file.size };
  }
}
