import { expect, test } from 'vitest';
import { loadImage } from '../capture/renderElementToCanvas';
import { prepareAttachment } from './prepareAttachment';

async function imageFile(width: number, height: number, type: string, colour = 'red'): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (context && colour) {
    context.fillStyle = colour;
    context.fillRect(0, 0, width, height);
  }
  return new File([await canvas.convertToBlob({ type })], 'picture', { type });
}

test.each([
  { rule: 'keeps a PNG within the limits', size: [2048, 100], type: 'image/png', result: ['image/png', 2048, 100] },
  { rule: 'scales a larger PNG down', size: [4096, 200], type: 'image/png', result: ['image/png', 2048, 100] },
  { rule: 'turns WebP into JPEG', size: [300, 100], type: 'image/webp', result: ['image/jpeg', 300, 100] },
])('$rule', async ({ size: [width = 0, height = 0], type, result }) => {
  const file = await imageFile(width, height, type);
  const attachment = await prepareAttachment(file);
  expect([attachment.mimeType, attachment.width, attachment.height]).toEqual(result);
  expect(attachment.url).toMatch(new RegExp(`^data:${result[0]};base64,`));
  if (width === 2048) expect(attachment.sizeBytes).toBe(file.size);
  const thumbnail = await loadImage(attachment.thumbnailBase64 ?? '');
  expect(Math.max(thumbnail.naturalWidth, thumbnail.naturalHeight)).toBe(200);
});

test('transparent areas become white in a JPEG', async () => {
  const { url } = await prepareAttachment(await imageFile(20, 20, 'image/webp', ''));
  const context = new OffscreenCanvas(20, 20).getContext('2d');
  context?.drawImage(await loadImage(url), 0, 0);
  expect([...(context?.getImageData(10, 10, 1, 1).data ?? [])]).toEqual([255, 255, 255, 255]);
});

test('a photo that is too large as a PNG becomes a JPEG, and an SVG becomes a PNG', async () => {
  const canvas = new OffscreenCanvas(2500, 1250);
  const noise = new ImageData(2500, 1250);
  for (let index = 0; index < noise.data.length; index++)
    noise.data[index] = index % 4 === 3 ? 255 : 256 * Math.random();
  canvas.getContext('2d')?.putImageData(noise, 0, 0);
  const photo = new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
  expect(await prepareAttachment(photo)).toMatchObject({ mimeType: 'image/jpeg', width: 2048, height: 1024 });

  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20"><path d="M0 0h30v20z"/></svg>';
  const drawing = new File([svg], 'plan.svg', { type: 'image/svg+xml' });
  expect(await prepareAttachment(drawing)).toMatchObject({ mimeType: 'image/png', width: 30, height: 20 });
});

test('other files keep their content, and unusable files are refused with the reason', async () => {
  const photo = await prepareAttachment(new File(['heic'], 'photo.heic', { type: 'image/heic' }));
  expect(photo).toMatchObject({ mimeType: 'image/heic', sizeBytes: 4, thumbnailBase64: null });
  expect(await (await fetch(photo.url)).text()).toBe('heic');

  const largest = new Uint8Array(50 * 1024 * 1024);
  await expect(prepareAttachment(new File([largest], 'a.bin'))).resolves.toMatchObject({ sizeBytes: largest.length });
  await expect(prepareAttachment(new File([largest, 'x'], 'a.bin'))).rejects.toThrow(
    'File "a.bin" exceeds the maximum size of 50 MB.',
  );
  await expect(prepareAttachment(new File([], 'a.txt'))).rejects.toThrow('"a.txt" is empty.');
  await expect(prepareAttachment(new File(['?'], 'a.png', { type: 'image/png' }))).rejects.toThrow(
    'Failed to decode image',
  );
});
