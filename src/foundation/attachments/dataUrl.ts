/** Decodes a `data:` URL. `fetch` can't do this, because the content security policy blocks such URLs. */
export function dataUrlToBytes(dataUrl: string): Uint8Array<ArrayBuffer> {
  const comma = dataUrl.indexOf(',');
  const payload = dataUrl.slice(comma + 1);
  if (!/;base64$/i.test(dataUrl.slice(0, comma))) return new TextEncoder().encode(decodeURIComponent(payload));
  return Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
}

export function dataUrlToFile(dataUrl: string, fileName: string, mimeType = dataUrlMimeType(dataUrl)): File {
  return new File([dataUrlToBytes(dataUrl)], fileName, { type: mimeType });
}

/** A multiple of three bytes, so that the base64 texts of the pieces can be joined. */
const PIECE_BYTES = 3 * 128 * 1024;

/** Reads a file in the background and in pieces, because the browser blocks the page while it creates each string. */
export async function blobToDataUrl(blob: Blob): Promise<string> {
  const texts = [await readAsDataUrl(blob.slice(0, PIECE_BYTES, blob.type))];
  for (let start = PIECE_BYTES; start < blob.size; start += PIECE_BYTES) {
    const text = await readAsDataUrl(blob.slice(start, start + PIECE_BYTES));
    texts.push(text.slice(text.indexOf(',') + 1));
  }
  return texts.join('');
}

function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error ?? new Error('Attachment conversion failed'));
    reader.readAsDataURL(blob);
  });
}

/**
 * Returns the size of base64 content in bytes, without decoding it. Padding makes the result up to two bytes too large.
 */
export function dataUrlByteSize(dataUrl: string): number {
  return Math.floor(((dataUrl.length - dataUrl.indexOf(',') - 1) * 3) / 4);
}

function dataUrlMimeType(dataUrl: string): string {
  return /^data:([^;,]+)/.exec(dataUrl)?.[1] ?? 'image/png';
}
