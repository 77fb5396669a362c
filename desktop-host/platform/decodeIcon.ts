import { readFile } from 'node:fs/promises';
import { callInPage } from './callInPage';
import type { PageTarget } from './pageTargets';

const ICON_SIZE = 128;

/** An image in the format of window managers: width, height, then one ARGB number for each pixel. */
export type IconPixels = number[];

/** Decodes and scales an image file in a page, so that the host needs no image decoder. */
export async function decodeIcon(page: PageTarget, file: string): Promise<IconPixels> {
  return callInPage(page, drawIcon, (await readFile(file)).toString('base64'), ICON_SIZE);
}

/** Runs in the page. */
async function drawIcon(base64: string, size: number): Promise<number[]> {
  // Waits until the page is idle, because it may still be starting.
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 2000 }));
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  const image = await createImageBitmap(new Blob([bytes]));
  const context = new OffscreenCanvas(size, size).getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.drawImage(image, 0, 0, size, size);
  const { data } = context.getImageData(0, 0, size, size);
  const pixels = new DataView(data.buffer);
  const icon = [size, size];
  for (let offset = 0; offset < data.length; offset += 4) {
    const rgba = pixels.getUint32(offset);
    icon.push(((rgba << 24) | (rgba >>> 8)) >>> 0);
  }
  return icon;
}
