/** The content of an attachment. The content policy lets the page read `data:` addresses only by itself. */
export async function readAttachmentBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  if (url.startsWith('data:')) return decodeDataUrl(url);
  const response = await fetch(url);
  if (!response.ok) throw new Error(`The attachment could not be read: ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}

function decodeDataUrl(url: string): Uint8Array<ArrayBuffer> {
  const comma = url.indexOf(',');
  const payload = url.slice(comma + 1);
  if (!/;base64$/i.test(url.slice(0, comma))) return new TextEncoder().encode(decodeURIComponent(payload));
  return Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
}
