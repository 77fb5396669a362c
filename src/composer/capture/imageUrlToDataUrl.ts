export async function imageUrlToDataUrl(url: string): Promise<string> {
  const blob = await fetchBlob(url);
  return readAsDataUrl(blob, `Failed to read image blob: ${url}`);
}

/** Font servers often report a general type, under which the page would refuse the font: the given one replaces it. */
export async function fontUrlToDataUrl(url: string, mimeType = 'font/woff2'): Promise<string> {
  const blob = await fetchBlob(url);
  const dataUrl = await readAsDataUrl(blob, `Failed to read font blob: ${url}`);
  return dataUrl.replace(/^data:[^;,]*/, `data:${mimeType}`);
}

async function fetchBlob(url: string): Promise<Blob> {
  const response = await fetch(url);
  return response.blob();
}

function readAsDataUrl(blob: Blob, failureMessage: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(new Error(failureMessage));
    reader.readAsDataURL(blob);
  });
}
