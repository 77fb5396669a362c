import { expect, test, vi } from 'vitest';
import { withLastingAddresses } from './withLastingAddresses';

const attachment = (url: string) => ({
  id: url,
  fileName: 'notes.txt',
  mimeType: 'text/plain',
  sizeBytes: 5,
  url,
  thumbnailBase64: null,
});

test('a picked file is stored with its content, and a lost one without an address', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const picked = URL.createObjectURL(new Blob(['notes'], { type: 'text/plain' }));
  const lost = URL.createObjectURL(new Blob(['lost']));
  URL.revokeObjectURL(lost);
  const web = 'https://files.test/a.txt';
  const stored = await withLastingAddresses([picked, lost, web].map(attachment));
  expect(stored.map((it) => it.url)).toEqual(['data:text/plain;base64,bm90ZXM=', '', web]);
});
