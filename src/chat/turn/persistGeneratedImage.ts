import { type AccountIdentity, apiClient } from '../../foundation/api/apiClient';
import { uploadsApi } from '../../foundation/api/uploadsApi';
import { dataUrlByteSize, dataUrlToFile } from '../../foundation/attachments/dataUrl';
import { createRandomId } from '../../foundation/ids';
import type { Attachment } from '../../foundation/records/attachment';
import type { GeneratedImage } from '../../foundation/records/llmProvider';

const EXTENSIONS: Record<string, string> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
};

/** Uploads the image to the account's files. If that isn't possible, the attachment contains the image itself. */
export async function persistGeneratedImage(
  { dataUrl, mimeType }: GeneratedImage,
  baseName: string,
  account: AccountIdentity | null,
  signal: AbortSignal,
): Promise<Attachment> {
  const local: Attachment = {
    id: createRandomId(),
    fileName: `${baseName}.${EXTENSIONS[mimeType] ?? 'png'}`,
    mimeType,
    sizeBytes: dataUrlByteSize(dataUrl),
    url: dataUrl,
    thumbnailBase64: null,
    origin: 'generated',
  };
  if (!account || !apiClient.hasToken) return local;
  try {
    const file = dataUrlToFile(dataUrl, local.fileName, mimeType);
    const reply = await uploadsApi.upload(file, 'chat', { expectedAccountIdentity: account, signal });
    if (!reply.success || !reply.data.url) return local;
    const { attachment_id, file_name, mime_type, url, file_size, thumbnail_url } = reply.data;
    return {
      ...local,
      id: attachment_id || local.id,
      fileName: file_name || local.fileName,
      mimeType: mime_type || mimeType,
      sizeBytes: file_size || local.sizeBytes,
      url,
      thumbnailBase64: thumbnail_url || null,
    };
  } catch {
    // The user has paid for the image, so a failed upload must not lose it.
    return local;
  }
}
