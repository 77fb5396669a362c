import { expect, test, vi } from 'vitest';
import { storedFileUrl } from '../../../common/storedFileUrl';
import { readStoredImages } from './readStoredImages';

test('providers get the content of images in the local database, and the URLs of all others', async () => {
  const url = storedFileUrl('m', 'f');
  vi.spyOn(window, 'fetch').mockImplementation(async (address) =>
    address === url ? new Response('abc') : new Response('', { status: 403 }),
  );
  const image = { type: 'image', mimeType: 'image/png' } as const;
  const text = { type: 'text', text: 'Look' } as const;
  const web = { ...image, url: 'https://example.com/a.png' };
  const messages = await readStoredImages([
    { role: 'user', content: [{ ...image, url }, web, text] },
    { role: 'assistant', content: 'Yes' },
  ]);
  expect(messages).toEqual([
    { role: 'user', content: [{ ...image, url: 'data:image/png;base64,YWJj' }, web, text] },
    { role: 'assistant', content: 'Yes' },
  ]);
  // Otherwise the model would answer without the image.
  const gone = { ...image, url: storedFileUrl('m', 'gone') };
  await expect(readStoredImages([{ role: 'user', content: [gone] }])).rejects.toThrow('could not be read');
});
