/*
 * Exercises the fetching path of `materializeCloudAttachments`, with real `blob:` URLs and with a
 * stubbed endless download.
 */
import { expect, test, vi } from 'vitest';
import { dataUrlToBytes } from '../../../foundation/attachments/dataUrl';
import { materializeCloudAttachments } from './cloudAttachments';

/**
 * The contents below are larger than these 3 bytes. That is accepted, because the budget counts
 * the larger of the declared and the measured size.
 */
const source = { type: 'file' as const, name: 'a.txt', mimeType: 'text/plain', sizeBytes: 3 };

test('a `blob:` URL is read, and the attachment keeps its own type', async () => {
  const sourceUrl = URL.createObjectURL(new Blob(['Zoë'], { type: 'text/html' }));
  const [payload] = await materializeCloudAttachments([{ ...source, sourceUrl }]);
  // The bytes are 5A 6F C3 AB, because `ë` takes two in UTF-8. The type is the attachment's
  // `text/plain`, not the blob's `text/html`.
  expect(payload?.data_url).toBe('data:text/plain;base64,Wm/Dqw==');
});

test('a large file is read completely', async () => {
  // The values repeat every 251 bytes, which doesn't divide a power of two, so swapped chunks of
  // such a size would show up as differences.
  const bytes = Uint8Array.from({ length: 1_000_000 }, (_, index) => index % 251);
  const sourceUrl = URL.createObjectURL(new Blob([bytes]));
  const [payload] = await materializeCloudAttachments([{ ...source, sourceUrl }]);
  const arrived = dataUrlToBytes(payload?.data_url ?? '');
  expect(arrived.length).toBe(bytes.length);
  expect(arrived.findIndex((byte, index) => byte !== bytes[index])).toBe(-1);
});

test('a download is cancelled at the byte limit', async () => {
  const onCancel = vi.fn();
  const endless = new ReadableStream({
    pull: (controller) => controller.enqueue(new Uint8Array(1000)),
    cancel: onCancel,
  });
  // This response has no `content-length`, so only counting the chunks can stop it: ten make
  // exactly 10,000 bytes, which is allowed, and the eleventh throws.
  vi.stubGlobal('fetch', async () => new Response(endless));
  const limits = { perFileBytes: 10_000, totalBytes: 10_000 };
  const work = materializeCloudAttachments([{ ...source, sourceUrl: 'https://example.com/a' }], { limits });
  await expect(work).rejects.toThrow('exceeds the request byte limit');
  expect(onCancel).toHaveBeenCalled();
});
