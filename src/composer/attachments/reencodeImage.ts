import { plainName } from '../../../common/plainName';
import { blobToDataUrl } from '../../foundation/attachments/dataUrl';
import { t } from '../../i18n/translate';
import { loadImage } from '../capture/renderElementToCanvas';
import type { ScaledImage } from './imageWorker';

const SVG_MAX_SIDE = 2048;

/** Returns the picked image and a thumbnail, in a format and size that every model accepts. */
export async function reencodeImage(file: File): Promise<ScaledImage> {
  const worker = new Worker(new URL('./imageWorker.ts', import.meta.url), { type: 'module' });
  try {
    const source = file.type === 'image/svg+xml' ? await drawSvg(file) : file.slice(0, file.size, mimeTypeOf(file));
    const scaled = await new Promise<ScaledImage | null>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = reject;
      worker.postMessage(source);
    });
    if (scaled) return scaled;
  } catch (error) {
    console.warn(`[composer] ${file.name} could not be scaled:`, error);
  } finally {
    // Frees the memory of the whole image.
    worker.terminate();
  }
  throw new Error(t('upload.error.image', { name: plainName(file.name) }));
}

const mimeTypeOf = ({ type }: File) => (type === 'image/jpg' ? 'image/jpeg' : type);

/** Draws an SVG as a PNG. Workers can't decode SVG. */
async function drawSvg(file: File): Promise<Blob> {
  const image = await loadImage(await blobToDataUrl(file));
  const shape = scalableShapeOf(await file.text());
  const { width, height } = shape ?? { width: image.naturalWidth, height: image.naturalHeight };
  const fullScale = SVG_MAX_SIDE / Math.max(width, height);
  const scale = shape ? fullScale : Math.min(1, fullScale);
  const toSide = (side: number) => Math.max(1, Math.round(side * scale) || 1);
  const canvas = new OffscreenCanvas(toSide(width), toSide(height));
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.convertToBlob();
}

/** Returns the proportions of an SVG that fills any space. The browser would draw it as small as a thumbnail. */
function scalableShapeOf(svg: string): { width: number; height: number } | null {
  const root = new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement;
  if (!(root instanceof SVGSVGElement)) return null;
  // Many icons are `1em` high, like the text beside them.
  const relativeUnits: number[] = [SVGLength.SVG_LENGTHTYPE_PERCENTAGE, SVGLength.SVG_LENGTHTYPE_EMS];
  const hasSize = [root.width, root.height].some(({ baseVal }) => !relativeUnits.includes(baseVal.unitType));
  const { width, height } = root.viewBox.baseVal;
  return !hasSize && width > 0 && height > 0 ? { width, height } : null;
}
