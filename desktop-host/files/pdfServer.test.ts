/*
 * Sends PDFs through the `file:serve-pdf` channel and reads them back with `pdfServer.answer`,
 * using the paths that the channel has returned.
 */
import { expect, test } from 'vitest';
import { startTestFiles } from './startTestFiles.testing';

test('only the latest PDF is served, under a URL that ends in its name', async () => {
  const { call, pdfServer } = startTestFiles();
  const serve = (fileName: string) => call('file:serve-pdf', { buffer: Buffer.from('%PDF'), fileName });
  const read = (path?: string) => pdfServer.answer({ url: `quorvanel://app${path}` });
  const { data: first } = (await serve('first.pdf')) as { data: string };
  const { data: second } = (await serve('My report #2.pdf')) as { data: string };
  expect(second).toMatch(/^\/documents\/[\w-]+\/My%20report%20%232\.pdf$/);
  // The second call has overwritten the one stored entry, so the first path matches nothing any
  // more.
  expect(read(first)).toBeUndefined();
  expect(read(second)?.headers.get('content-type')).toBe('application/pdf');
  expect(await read(second)?.text()).toBe('%PDF');
  expect(await serve('page.html')).toEqual({ success: false, error: 'Error: PDF file name is invalid' });
});
