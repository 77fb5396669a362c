/** Reads a file in the background, unlike an encoder of our own, which would stop the page for a large one. */
export function blobToDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error ?? new Error('Attachment conversion failed'));
    reader.readAsDataURL(blob);
  });
}
