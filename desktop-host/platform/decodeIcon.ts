import { readFile } from 'node:fs/promises';
import { callInPage } from './callInPage';
import type { PageTarget } from './pageTargets';

const ICON_SIZE = 128;

/** An image as window managers want it: width, height, then one ARGB number for each pixel. */
export type IconPixels = number[];

/** Has a page decode an image file, which saves the host an image decoder. */
export async function decodeIcon(page: PageTarget, file: string): Promise<IconPixels> {
  return callInPage(page, drawIcon, (await readFile(file)).toString('base64'), ICON_SIZE);
}

/** Runs in the page. */
async function drawIcon(base64: string, size: number): Promise<number[]> {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  const image = await createImageBitmap(new Blob([bytes]));
  const context = new OffscreenCanvas(size, size).getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.drawImage(image, 0, 0, size, size);
  const { data } = context.getImageData(0, 0, size, size);
  const pixels = [size, size];
  for (let index = 0; index < data.length; index += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(index, index + 4);
    pixels.push(((alpha << 24) | (red << 16) | (green << 8) | blue) >>> 0);
  }
  return pixels;
}
