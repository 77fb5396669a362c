/** The content of a `data:` address. The content policy refuses to fetch such addresses, so the page reads them itself. */
export function dataUrlToBytes(dataUrl: string): Uint8Array<ArrayBuffer> {
  const comma = dataUrl.indexOf(',');
  const payload = dataUrl.slice(comma + 1);
  if (!/;base64$/i.test(dataUrl.slice(0, comma))) return new TextEncoder().encode(decodeURIComponent(payload));
  return Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
}

export function dataUrlToFile(dataUrl: string, fileName: string, mimeType = dataUrlMimeType(dataUrl)): File {
  return new File([dataUrlToBytes(dataUrl)], fileName, { type: mimeType });
}

function dataUrlMimeType(dataUrl: string): string {
  return /^data:([^;,]+)/.exec(dataUrl)?.[1] ?? 'image/png';
}
