/*
 * Runs the three save channels against real folders, with the dialog, the PDF printing and the
 * file manager mocked. A test sets what the mocked dialog returns, calls a channel, and then
 * compares the answer with what is on the disk. Besides the plain saves, the tests cover the
 * moments where a save must stop: a second dialog, a failed write, a revoked lease and an invalid
 * payload.
 */
import { readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestFolder } from '../database/openTestProfile.testing';
import { PNG, startTestFiles } from './startTestFiles.testing';

// With `spy`, the real functions still run and files reach the disk, but a test can replace a
// single call of `writeFile`.
vi.mock('node:fs/promises', { spy: true });

const MARKDOWN = { buffer: Buffer.from('# Chat'), defaultFileName: 'chat.md', kind: 'markdown' };
const PDF = { html: '<h1>Chat</h1>', defaultFileName: 'chat.pdf' };
const STALE = 'Error: Local profile authorization request is no longer current';

// Each row has the channel, the payload, the name chosen in the dialog, the name written and the
// filter shown. Images keep the chosen name, so "cat" stays without an extension. Documents get
// the filter's first extension if the chosen name has none of them: "v1.2" has the extension "2"
// and becomes "v1.2.pdf", while "chat.MARKDOWN" is compared in lower case and stays.
test.each([
  ['dialog:save-image', { buffer: PNG, defaultFileName: 'cat.PNG' }, 'cat', 'cat', 'PNG Image'],
  ['dialog:save-image', { buffer: PNG, defaultFileName: 'cat.jpeg' }, 'cat.jpeg', 'cat.jpeg', 'JPEG Image'],
  ['dialog:save-file', MARKDOWN, 'my chat', 'my chat.md', 'Markdown Document'],
  ['dialog:save-file', MARKDOWN, 'chat.MARKDOWN', 'chat.MARKDOWN', 'Markdown Document'],
  ['dialog:save-file', { ...MARKDOWN, defaultFileName: 'all.json', kind: 'json' }, 'all', 'all.json', 'JSON Document'],
  ['dialog:save-file', { ...MARKDOWN, defaultFileName: 'chat.pdf', kind: 'pdf' }, 'a', 'a.pdf', 'PDF Document'],
  ['dialog:save-pdf', PDF, 'v1.2', 'v1.2.pdf', 'PDF Document'],
] as const)('%s of %j to "%s" writes "%s"', async (channel, payload, chosen, written, filter) => {
  const { call, platform } = startTestFiles();
  const folder = createTestFolder();
  platform.askSavePath.mockResolvedValue(join(folder, chosen));
  const filePath = join(folder, written);
  expect(await call(channel, payload)).toEqual({ success: true, filePath });
  expect(readFileSync(filePath, 'utf8')).toBe('html' in payload ? '%PDF' : payload.buffer.toString('utf8'));
  expect(platform.askSavePath).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ fileName: payload.defaultFileName, filter: expect.objectContaining({ name: filter }) }),
  );
  // Revealing works only for remembered paths, so this also shows that the save has remembered the
  // path it wrote.
  await call('shell:show-item-in-folder', filePath);
  expect(platform.revealFile).toHaveBeenCalledWith(filePath);
});

test('an existing file is not replaced before the dialog has asked about it', async () => {
  const { call, platform } = startTestFiles();
  const folder = createTestFolder();
  writeFileSync(join(folder, 'notes.md'), 'older');
  // "notes" becomes "notes.md", which exists, so the dialog opens a second time. The null then
  // cancels that one.
  platform.askSavePath.mockResolvedValueOnce(join(folder, 'notes')).mockResolvedValueOnce(null);
  expect(await call('dialog:save-file', MARKDOWN)).toEqual({ success: false, canceled: true });
  expect(platform.askSavePath.mock.lastCall?.[0]).toMatchObject({ folder, fileName: 'notes.md' });
  expect(readFileSync(join(folder, 'notes.md'), 'utf8')).toBe('older');
});

test('on a full disk the existing file is kept', async () => {
  const { call, platform } = startTestFiles();
  const folder = createTestFolder();
  const path = join(folder, 'notes.md');
  writeFileSync(path, 'older');
  platform.askSavePath.mockResolvedValue(path);
  // Leaves half of the content in the file it is given and then fails, as a full disk would. That
  // file is the temporary one, so the folder listing below also proves that it is removed.
  vi.mocked(writeFile).mockImplementationOnce(async (file) => {
    writeFileSync(String(file), '# Ch');
    throw new Error('ENOSPC');
  });
  expect(await call('dialog:save-file', MARKDOWN)).toEqual({ success: false, error: 'Error: ENOSPC' });
  expect(readdirSync(folder)).toEqual(['notes.md']);
  expect(readFileSync(path, 'utf8')).toBe('older');
});

test('saving to a symbolic link replaces the file that it points to', async () => {
  const { call, platform } = startTestFiles();
  const [folder, synced] = [createTestFolder(), createTestFolder()];
  writeFileSync(join(synced, 'notes.md'), 'older');
  symlinkSync(join(synced, 'notes.md'), join(folder, 'notes.md'));
  platform.askSavePath.mockResolvedValue(join(folder, 'notes.md'));
  expect(await call('dialog:save-file', MARKDOWN)).toMatchObject({ success: true });
  // Read through the real folder: if the save had replaced the link itself, this file would still
  // say "older".
  expect(readFileSync(join(synced, 'notes.md'), 'utf8')).toBe('# Chat');
});

test.each(['the dialog is open', 'the document is printed'])(
  'nothing is written if the page loses its access while %s',
  async (moment) => {
    const { call, platform, mainLease } = startTestFiles();
    const folder = createTestFolder();
    // Each row ends at a different lease check. Revoking in the dialog fails the check before the
    // content is made, so printing isn't reached. Otherwise the lease is still valid then, and the
    // revocation during printing fails the check before the write.
    platform.askSavePath.mockImplementation(async () => {
      if (moment === 'the dialog is open') mainLease.revoke();
      return join(folder, 'chat.pdf');
    });
    platform.printPdf.mockImplementation(async () => {
      mainLease.revoke();
      return Buffer.from('%PDF');
    });
    expect(await call('dialog:save-pdf', PDF)).toEqual({ success: false, error: STALE });
    expect(readdirSync(folder)).toEqual([]);
  },
);

// The kind "text" matches no document type, so the Markdown rule applies and refuses it. The other
// rows break one field each: the bytes, the extension, the name and the size of the HTML.
test.each([
  ['dialog:save-image', { buffer: Buffer.alloc(0), defaultFileName: 'cat.png' }, 'Save payload bytes are invalid'],
  ['dialog:save-file', { ...MARKDOWN, kind: 'text' }, 'Save payload kind is invalid'],
  ['dialog:save-file', { ...MARKDOWN, defaultFileName: 'chat.txt' }, 'Save filename extension is invalid'],
  ['dialog:save-file', { ...MARKDOWN, defaultFileName: 'a/chat.md' }, 'Temporary file name must be a safe basename'],
  // 13 million characters, but two bytes each.
  ['dialog:save-pdf', { ...PDF, html: 'é'.repeat(13.5 * 1024 * 1024) }, 'PDF save HTML is invalid'],
] as const)('%s rejects an invalid payload without opening the dialog', async (channel, payload, error) => {
  const { call, platform } = startTestFiles();
  expect(await call(channel, payload)).toEqual({ success: false, error: `Error: ${error}` });
  expect(platform.askSavePath).not.toHaveBeenCalled();
});
