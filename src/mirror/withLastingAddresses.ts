import { blobToDataUrl } from '../foundation/dataUrl';
import type { Attachment } from '../foundation/records/attachment';

/** The attachments as they can be stored: a `blob:` address dies with the page, so the content takes its place. */
export function withLastingAddresses(attachments: readonly Attachment[]): Promise<Attachment[]> {
  return Promise.all(
    attachments.map(async (attachment) =>
      attachment.url.startsWith('blob:') ? { ...attachment, url: await readContent(attachment) } : attachment,
    ),
  );
}

async function readContent({ url, fileName }: Attachment): Promise<string> {
  try {
    const reply = await fetch(url);
    return await blobToDataUrl(await reply.blob());
  } catch (error) {
    // The message matters more than the file, which is gone already.
    console.warn(`[db-sync] Could not read the attachment ${fileName}:`, error);
    return '';
  }
}
