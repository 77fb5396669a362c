/** Copies an image to the system's clipboard. Rejects if that fails. */
export async function copyImage(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
  const bridge = window.desktopBridge;
  if (!bridge) {
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': toPng(bytes) })]);
    return;
  }
  const answer = await bridge.copyImageToClipboard(bytes);
  if (!answer.success) throw new Error(answer.error);
}

/** Converts an image to PNG, because browsers can't copy other formats. */
async function toPng(bytes: Uint8Array<ArrayBuffer>): Promise<Blob> {
  const picture = await createImageBitmap(new Blob([bytes]));
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}
