/** Puts a picture on the system's clipboard; rejects when that did not work. */
export async function copyImage(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
  const bridge = window.desktopBridge;
  if (!bridge) {
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': toPng(bytes) })]);
    return;
  }
  const answer = await bridge.copyImageToClipboard(bytes);
  if (!answer.success) throw new Error(answer.error);
}

/** Browsers take no other kind of picture. */
async function toPng(bytes: Uint8Array<ArrayBuffer>): Promise<Blob> {
  const picture = await createImageBitmap(new Blob([bytes]));
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}
