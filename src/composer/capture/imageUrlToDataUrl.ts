import { fetchInTime } from '../../foundation/api/fetchInTime';
import { blobToDataUrl } from '../../foundation/attachments/dataUrl';

export async function imageUrlToDataUrl(url: string): Promise<string> {
  if (url.startsWith('data:')) return url;
  return fetchAsDataUrl(url, `Failed to read image blob: ${url}`);
}

/** Replaces the type that the server reports, which is often a generic one for fonts. */
export async function fontUrlToDataUrl(url: string, mimeType = 'font/woff2'): Promise<string> {
  const dataUrl = await fetchAsDataUrl(url, `Failed to read font blob: ${url}`);
  return dataUrl.replace(/^data:[^;,]*/, `data:${mimeType}`);
}

async function fetchAsDataUrl(url: string, failureMessage: string): Promise<string> {
  const response = await fetchInTime(url);
  // Otherwise an error page would be used as the file.
  if (!response.ok) throw new Error(failureMessage);
  return readAsDataUrl(await response.blob(), failureMessage);
}

function readAsDataUrl(blob: Blob, failureMessage: string): Promise<string> {
  return blobToDataUrl(blob).catch((cause: unknown) => {
    throw new Error(failureMessage, { cause });
  });
}
