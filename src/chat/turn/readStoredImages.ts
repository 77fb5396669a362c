import { isStoredFileUrl } from '../../../common/storedFileUrl';
import { blobToDataUrl } from '../../foundation/attachments/dataUrl';
import type { ContentPart, ProviderMessage } from '../../foundation/records/llmProvider';

/** Whether the message has an image from the local database, where no provider can load it. */
export function hasStoredImage({ content }: ProviderMessage): boolean {
  return typeof content !== 'string' && content.some((part) => part.type === 'image' && isStoredFileUrl(part.url));
}

/** Returns the messages with the content of these images. */
export function readStoredImages(
  messages: readonly ProviderMessage[],
  signal?: AbortSignal,
): Promise<ProviderMessage[]> {
  const readPart = async (part: ContentPart) =>
    part.type === 'image' ? { ...part, url: await readStoredImage(part, signal) } : part;
  return Promise.all(
    messages.map(async (message) =>
      typeof message.content === 'string'
        ? message
        : { ...message, content: await Promise.all(message.content.map(readPart)) },
    ),
  );
}

/** Returns a URL that a provider can use. */
export async function readStoredImage(image: { url: string; mimeType: string }, signal?: AbortSignal): Promise<string> {
  if (!isStoredFileUrl(image.url)) return image.url;
  const reply = await fetch(image.url, { signal });
  if (!reply.ok) throw new Error(`An attached image could not be read: ${reply.status}`);
  return blobToDataUrl((await reply.blob()).slice(0, undefined, image.mimeType));
}
