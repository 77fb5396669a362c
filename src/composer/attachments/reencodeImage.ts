import { dataUrlByteSize } from '../../foundation/attachments/dataUrl';
import { readAsDataUrl } from '../capture/imageUrlToDataUrl';
import { loadImage } from '../capture/renderElementToCanvas';

const IMAGE_MAX_SIDE = 2048;
const UNCHANGED_IMAGE_MAX_BYTES = 4 * 1024 * 1024;
const UNCHANGED_TYPES = ['image/png', 'image/jpeg'];
const PNG_OUTPUT_TYPES = ['image/png', 'image/svg+xml'];
const IMAGE_JPEG_QUALITY = 0.9;
const THUMBNAIL_MAX_SIDE = 200;
const THUMBNAIL_JPEG_QUALITY = 0.7;

interface EncodedImage {
  dataUrl: string;
  mimeType: string;
  sizeBytes: number;
  width: number;
  height: number;
}

/** The picked image in a type and size that every model takes. Small PNG and JPEG files stay as they are. */
export async function reencodeImage(file: File): Promise<EncodedImage> {
  const failure = 'Failed to decode image';
  const original = await readAsDataUrl(file, failure);
  const image = await loadImage(original).catch(() => {
    throw new Error(failure);
  });
  const { naturalWidth, naturalHeight } = image;
  const longerSide = Math.max(naturalWidth, naturalHeight);
  const type = file.type === 'image/jpg' ? 'image/jpeg' : file.type;
  if (UNCHANGED_TYPES.includes(type) && longerSide <= IMAGE_MAX_SIDE && file.size <= UNCHANGED_IMAGE_MAX_BYTES) {
    const dataUrl = original.replace(/^data:image\/jpg/, 'data:image/jpeg');
    return { dataUrl, mimeType: type, sizeBytes: file.size, width: naturalWidth, height: naturalHeight };
  }

  const mimeType = PNG_OUTPUT_TYPES.includes(type) ? 'image/png' : 'image/jpeg';
  const scale = Math.min(1, IMAGE_MAX_SIDE / longerSide);
  const drawn = drawScaled(image, scale, mimeType);
  const dataUrl = drawn.toDataURL(mimeType, IMAGE_JPEG_QUALITY);
  return { dataUrl, mimeType, sizeBytes: dataUrlByteSize(dataUrl), width: drawn.width, height: drawn.height };
}

export async function makeThumbnail(dataUrl: string): Promise<string> {
  const image = await loadImage(dataUrl);
  const scale = Math.min(1, THUMBNAIL_MAX_SIDE / Math.max(image.naturalWidth, image.naturalHeight));
  return drawScaled(image, scale, 'image/jpeg').toDataURL('image/jpeg', THUMBNAIL_JPEG_QUALITY);
}

function drawScaled(image: HTMLImageElement, scale: number, mimeType: string): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  // A drawing without a size of its own still gives a picture.
  canvas.width = Math.max(1, Math.round(image.naturalWidth * scale));
  canvas.height = Math.max(1, Math.round(image.naturalHeight * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Failed to create canvas context for image processing');
  if (mimeType === 'image/jpeg') {
    // JPEG has no transparency and would turn it black.
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas;
}
