import { fetchInTime } from '../../foundation/api/fetchInTime';
import { blobToDataUrl } from '../../foundation/attachments/dataUrl';

export async function imageUrlToDataUrl(url: string): Promise<string> {
  if (url.startsWith('data:')) return url;
  return fetchAsDataUrl(url, `Failed to read image blob: ${url}`);
}

/** Servers often report a general type for fonts, so the given one replaces it. */
export async function fontUrlToDataUrl(url: string, mimeType = 'font/woff2'): Promise<string> {
  const dataUrl = await fetchAsDataUrl(url, `Failed to read font blob: ${url}`);
  return dataUrl.replace(/^data:[^;,]*/, `data:${mimeType}`);
}

async function fetchAsDataUrl(url: string, failureMessage: string): Promise<string> {
  const response = await fetchInTime(url);
  // The page that a server sends in place of a missing file must not pass for the file.
  if (!response.ok) throw new Error(failureMessage);
  return readAsDataUrl(await response.blob(), failureMessage);
}

function readAsDataUrl(blob: Blob, failureMessage: string): Promise<string> {
  return blobToDataUrl(blob).catch((cause: unknown) => {
    throw new Error(failureMessage, { cause });
  });
}
