/*
 * Sends calls through the clipboard channels with a fake platform, and looks at the files that are
 * left on the disk. The last two tests call the helpers for commands and file names directly, with
 * the platform as an argument, so they cover systems other than the one they run on.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { expect, test, vi } from 'vitest';
import { clipboardFileCommand } from './clipboardFileCommand';
import { PNG, startTestFiles } from './startTestFiles.testing';
import { toPlatformFileName } from './toPlatformFileName';

const FILE = { buffer: Buffer.from('text'), fileName: 'a b.txt', mimeType: 'text/plain' };

test('a copied file is stored under its own name, at the path in the clipboard', async () => {
  const { call, platform } = startTestFiles();
  const { tempPath } = (await call('clipboard:copy-file', FILE)) as { tempPath: string };
  expect(platform.clipboard.writeFile).toHaveBeenCalledWith(tempPath);
  expect([basename(tempPath), readFileSync(tempPath, 'utf8')]).toEqual(['a b.txt', 'text']);
  // Works only because a successful copy remembers its path. Other paths are refused by this
  // channel.
  await call('shell:show-item-in-folder', tempPath);
  expect(platform.revealFile).toHaveBeenCalledWith(tempPath);
});

test('a failed copy leaves no file behind', async () => {
  const { call, platform, folder } = startTestFiles();
  // The rejection reaches the `catch` of the copy channel, which removes the directory of the file
  // before the error is answered.
  platform.clipboard.writeFile.mockRejectedValue(new Error('No clipboard'));
  expect(await call('clipboard:copy-file', FILE)).toEqual({ success: false, error: 'Error: No clipboard' });
  expect(readdirSync(folder)).toEqual([]);
});

test('only the main window and Quick Ask can copy images', async () => {
  // Keeps the expected warning about the failed image out of the test output.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { call, callFrom, platform } = startTestFiles();
  const failure = (message: string) => ({ success: false, error: `Error: ${message}` });
  expect(await callFrom('quick-ask', 'clipboard:copy-image', { buffer: PNG })).toEqual({ success: true });
  expect(platform.clipboard.writeImage).toHaveBeenCalledExactlyOnceWith(PNG);
  expect(await callFrom('desktop-zibbo', 'clipboard:copy-image', { buffer: PNG })).toEqual(
    failure('Image clipboard access is unavailable to this window'),
  );
  expect(await call('clipboard:copy-image', { buffer: Buffer.alloc(0) })).toEqual(
    failure('Image clipboard bytes are invalid'),
  );
  platform.clipboard.writeImage.mockRejectedValue(new Error('InvalidStateError'));
  // These bytes are text, but neither empty nor too long, so they pass the check and the failure
  // comes from `writeImage`. Its own message is replaced.
  expect(await call('clipboard:copy-image', { buffer: FILE.buffer })).toEqual(
    failure('Image clipboard payload could not be decoded'),
  );
});

test('the path of a copied file is never part of the command text', () => {
  const path = '/tmp/$(rm) "x".txt';
  const mac = clipboardFileCommand('darwin', path);
  expect(mac?.args.at(-1)).toBe(path);
  const windows = clipboardFileCommand('win32', path);
  expect(windows?.environment).toEqual({ QUORVANEL_CLIPBOARD_FILE: path });
  // "rm" occurs only in the path, so finding it here would mean that the path had become part of
  // the command.
  expect(windows?.args.join(' ')).not.toContain('rm');
});

// A reserved device name gets an underscore, also before an extension, but "console" only begins
// like one. Dots and spaces at the end are dropped, and if nothing is left, as with "...", a
// default name is used.
test.each([
  ['aux', '_aux'],
  ['CON.txt', '_CON.txt'],
  ['console.txt', 'console.txt'],
  ['???', '___'],
  ['notes. .', 'notes'],
  ['...', 'Quorvanel-file.bin'],
])('on Windows a file named %s is written as %s', (name, written) => {
  expect(toPlatformFileName(name, 'win32')).toBe(written);
  expect(toPlatformFileName(name, 'linux')).toBe(name);
});
