/*
 * Follows temporary files from the payload to their removal, through the channels that stage,
 * open, copy and reveal them. The tests use a real folder, so its listing shows what was created,
 * reused or left behind. The last test calls the sweep directly, with a shifted clock in place of
 * old folders.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestFolder } from '../database/openTestProfile.testing';
import { PNG, startTestFiles } from './startTestFiles.testing';
import { sweepStaleTempDirs } from './sweepStaleTempDirs';

const STAGE = 'file:stage';
const OPEN = 'shell:open-file';
const COPY = 'clipboard:copy-file';
const REVEAL = 'shell:show-item-in-folder';
const UNSAFE_NAME = 'Temporary file name must be a safe basename';
const NO_PICTURE = 'Only verified passive raster images can be staged';
const NO_PREVIEW = 'This file type cannot be opened as a native preview';
/**
 * Valid for staging and copying as it stands, so a test can change a single field and know what
 * caused the refusal.
 */
const PICTURE = { buffer: PNG, fileName: 'cat.png', mimeType: 'image/png' };

// Some rows reach a less obvious rule. " .. " is trimmed to ".." before the check. 128 times "猫"
// is short enough in characters, but takes 384 bytes, more than the 255 allowed. ".png" begins
// with its only dot and so has no extension. "cat.jpg" requires image/jpeg, which differs from the
// payload's image/png.
test.each([
  { payload: 'a path to another folder', channel: COPY, change: { fileName: '../cat.png' }, error: UNSAFE_NAME },
  { payload: 'the parent folder', channel: COPY, change: { fileName: ' .. ' }, error: UNSAFE_NAME },
  { payload: 'a tab in the name', channel: COPY, change: { fileName: 'a\tb.png' }, error: UNSAFE_NAME },
  {
    payload: 'a name too long for the disk',
    channel: COPY,
    change: { fileName: '猫'.repeat(128) },
    error: UNSAFE_NAME,
  },
  {
    payload: 'no bytes',
    channel: COPY,
    change: { buffer: 'text' },
    error: 'Temporary file bytes must be an ArrayBuffer',
  },
  { payload: 'a program', channel: OPEN, change: { fileName: 'run.exe' }, error: NO_PREVIEW },
  { payload: 'a name without an extension', channel: OPEN, change: { fileName: '.png' }, error: NO_PREVIEW },
  { payload: 'a PNG that is called JPEG', channel: STAGE, change: { fileName: 'cat.jpg' }, error: NO_PICTURE },
  { payload: 'a PNG with other content', channel: STAGE, change: { buffer: Buffer.from('<svg>') }, error: NO_PICTURE },
] as const)('$payload is refused by $channel and leaves nothing behind', async ({ channel, change, error }) => {
  const { call, folder } = startTestFiles();
  expect(await call(channel, { ...PICTURE, ...change })).toEqual({ success: false, error: `Error: ${error}` });
  // The payload is validated before the folder is made, so a refusal has nothing to clean up.
  expect(readdirSync(folder)).toEqual([]);
});

test('an image is staged only once, in a folder that only the user can open', async () => {
  const { call, folder } = startTestFiles();
  const stage = (change = {}) => call(STAGE, { ...PICTURE, ...change }) as Promise<{ tempPath: string }>;
  const { tempPath } = await stage();
  expect(readFileSync(tempPath)).toEqual(PNG);
  expect([statSync(tempPath).mode & 0o777, statSync(join(tempPath, '..')).mode & 0o777]).toEqual([0o600, 0o700]);
  // The parameter after the semicolon is dropped and the alias becomes image/png, so the hash is
  // the same and the first file is returned.
  expect(await stage({ mimeType: 'image/x-png; q=1' })).toEqual({ success: true, tempPath });

  // The name is part of the hash, so the same bytes under another name get a second folder.
  await stage({ fileName: 'dog.png' });
  expect(readdirSync(folder)).toHaveLength(2);
  // Removes only the file. Staging it again finds the old entry without its file, deletes that
  // folder and makes a new one, so the count stays at two.
  rmSync(tempPath);
  expect(existsSync((await stage()).tempPath)).toBe(true);
  expect(readdirSync(folder)).toHaveLength(2);
});

test('a file for another program has a random name', async () => {
  const { call, platform, folder } = startTestFiles();
  expect(await call(OPEN, { buffer: Buffer.from('a'), fileName: 'Report.PDF' })).toEqual({ success: true });
  // Of "Report.PDF", only the extension is kept, in lower case.
  expect(platform.openFile.mock.calls[0]?.[0]).toMatch(/\/quorvanel-preview-[\da-f-]{36}\/[\da-f-]{36}\.pdf$/);

  platform.openFile.mockRejectedValueOnce(new Error('No program for it'));
  expect(await call(OPEN, { buffer: Buffer.from('a'), fileName: 'b.odt' })).toEqual({
    success: false,
    error: 'Error: No program for it',
  });
  // The folder of the first file stays, since the other program may still read it. The one whose
  // opening failed is gone.
  expect(readdirSync(folder)).toHaveLength(1);
});

test('a page can reveal only files whose paths it has received', async () => {
  const { call, callFrom, platform } = startTestFiles();
  const notReturned = 'The requested file was not returned by Quorvanel';
  const { tempPath } = (await call(STAGE, PICTURE)) as { tempPath: string };
  await call(REVEAL, tempPath);
  expect(platform.revealFile).toHaveBeenCalledExactlyOnceWith(tempPath);
  await expect(call(REVEAL, '/etc/passwd')).rejects.toThrow(notReturned);
  // The path is known by now, but a subframe is refused all the same.
  await expect(callFrom('subFrame', REVEAL, tempPath)).rejects.toThrow('only to the main document');

  rmSync(tempPath);
  // Having received the path isn't enough: once the file is gone, the page gets the same refusal
  // as for an unknown path.
  await expect(call(REVEAL, tempPath)).rejects.toThrow(notReturned);
});

test('staged images are deleted after 256 newer paths, and copied files at the end', async () => {
  const { call, temporaryFiles, folder } = startTestFiles();
  const picture = (await call(STAGE, PICTURE)) as { tempPath: string };
  const copied = (await call(COPY, PICTURE)) as { tempPath: string };
  // These paths fill the whole capacity and push out both earlier ones. The staged image has a
  // hash and is deleted with its path. The copied file has none, so only its path is forgotten,
  // because another program may still paste it.
  for (let index = 0; index < 256; index++) temporaryFiles.rememberReturnedPath(`/saved/${index}`);
  expect([existsSync(picture.tempPath), existsSync(copied.tempPath)]).toEqual([false, true]);
  expect(temporaryFiles.isReturnedPath(copied.tempPath)).toBe(false);
  temporaryFiles.removeAllTempDirectories();
  expect(readdirSync(folder)).toEqual([]);
});

test('a later start removes only the folders that a crash has left behind', () => {
  const folder = createTestFolder();
  // The identifier has the form that the sweep looks for, so only the kind decides whether a name
  // matches. "screenshot" and "other" aren't among its kinds.
  const name = (kind: string) => `quorvanel-${kind}-0b0f5f0e-8a51-4c6c-9d0a-2f8f3c1d7e11`;
  for (const kept of ['screenshot', 'other']) mkdirSync(join(folder, name(kept)));
  mkdirSync(join(folder, name('stage')));
  mkdirSync(join(folder, 'elsewhere'));
  // The link's name matches, but the sweep examines the link itself, sees that it is no folder and
  // keeps it.
  symlinkSync(join(folder, 'elsewhere'), join(folder, name('preview')));

  // At 23 hours the folder is still younger than the 24-hour limit. At 25 hours it is past it.
  sweepStaleTempDirs(folder, Date.now() + 23 * 3_600_000);
  expect(readdirSync(folder)).toContain(name('stage'));
  sweepStaleTempDirs(folder, Date.now() + 25 * 3_600_000);
  expect(readdirSync(folder).sort()).toEqual(['elsewhere', name('other'), name('preview'), name('screenshot')].sort());
  // A folder that can't be listed counts as empty.
  expect(() => sweepStaleTempDirs(join(folder, 'missing'))).not.toThrow();
});
