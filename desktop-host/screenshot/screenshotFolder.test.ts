/*
 * Checks with real files that the screenshot folder serves, changes and deletes only what belongs
 * to it. Before each test, a new root gets one runtime folder with the overlay's page and a file
 * for a capture. The tests then change these on disk, as another program could, and look at the
 * result. `current` and `capture` describe the state after the setup, so they can be compared with
 * what is there later.
 */
import { spawnSync } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { basename, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { createTestFolder } from '../database/openTestProfile.testing';
import { createPrivateScreenshotFile } from './createPrivateScreenshotFile';
import { removeAbandonedScreenshots } from './removeAbandonedScreenshots';
import {
  answerScreenshotRequest,
  createScreenshotFolder,
  type ScreenshotFolder,
  screenshotFileUrl,
} from './screenshotFolder';
import { createScreenshotRuntime } from './screenshotRuntime';
import {
  createScreenshotTempFile,
  removeScreenshotTempFile,
  type ScreenshotTempFile,
  validateScreenshotTempFile,
  writeScreenshotTempFile,
} from './screenshotTempFile';

const PICTURE = Buffer.from('picture');

let root: string;
let folder: ReturnType<typeof createScreenshotFolder>;
let current: ScreenshotFolder;
let capture: ScreenshotTempFile;

beforeEach(() => {
  root = createTestFolder();
  folder = createScreenshotFolder('<title>Screenshot Selection</title>', root);
  current = folder.ensureScreenshotRuntime();
  // All tests thus rely on an extension with spaces and capitals being accepted.
  capture = createScreenshotTempFile(current.runtime, ' PNG ');
});

test('only the overlay can read a capture, which is deleted at the end', async () => {
  const { runtime, html } = current;
  // Writing returns a new record, and that one is served and removed below.
  capture = writeScreenshotTempFile(runtime, capture, PICTURE);
  const read = (url: string) => answerScreenshotRequest(new Request(url), runtime, [html, capture]);
  expect(await (await read(screenshotFileUrl(capture))).text()).toBe(PICTURE.toString());
  expect((await read(screenshotFileUrl(html))).headers.get('content-security-policy')).toContain("default-src 'none'");
  // The marker lies in the same folder but isn't in the list of files, so its name alone must not
  // be enough to read it.
  const marker = basename(runtime.ownershipMarkerPath);
  expect((await read(`quorvanel://screenshot/${marker}`)).status).toBe(404);

  expect(removeScreenshotTempFile(runtime, capture)).toBe(true);
  // The capture is still in the list here; it is refused because it is no longer current.
  expect((await read(screenshotFileUrl(capture))).status).toBe(404);
  // Removing a capture leaves the folder valid, so the same object comes back.
  expect(folder.ensureScreenshotRuntime()).toBe(current);
  folder.disposeScreenshotRuntime();
  expect(readdirSync(root)).toEqual([]);
});

test.each<[string, () => void]>([
  ['another marker', () => writeFileSync(current.runtime.ownershipMarkerPath, 'mine\n')],
  ['a folder that others can open', () => chmodSync(current.runtime.path, 0o755)],
  [
    'a link to another folder',
    () => {
      // The old path still leads to the same files, now through a link, so checking that they
      // exist wouldn't notice the change.
      renameSync(current.runtime.path, join(root, 'moved'));
      symlinkSync(join(root, 'moved'), current.runtime.path);
    },
  ],
])('%s leads to a new folder, and the old one is kept', (_change, change) => {
  change();
  const next = folder.ensureScreenshotRuntime();
  expect(next.runtime.path).not.toBe(current.runtime.path);
  // `ensureScreenshotRuntime` disposes of the old folder before it creates another. The old page
  // must survive that, because the folder has been changed by someone else.
  expect([next, current].map(({ html }) => existsSync(html.path))).toEqual([true, true]);
});

test('a file that has replaced the capture is neither changed nor removed', () => {
  const other = join(root, 'diary');
  // Only the owner has access, so open permissions can't be the reason for the refusal.
  writeFileSync(other, 'dear diary', { mode: 0o600 });
  rmSync(capture.path);
  // A hard link is an ordinary file at the expected path, and writing to it would change the diary
  // as well.
  linkSync(other, capture.path);
  expect(() => writeScreenshotTempFile(current.runtime, capture, PICTURE)).toThrow('is no longer current');
  expect(removeScreenshotTempFile(current.runtime, capture)).toBe(false);
  expect(readFileSync(other, 'utf8')).toBe('dear diary');
});

test('a capture that another program has replaced is accepted, unless it is empty', () => {
  rmSync(capture.path);
  writeFileSync(capture.path, '');
  expect(() => validateScreenshotTempFile(current.runtime, capture.path)).toThrow('produced an empty file');
  writeFileSync(capture.path, PICTURE);
  // The record from the setup describes the deleted file, so the removal needs the one returned
  // here.
  const taken = validateScreenshotTempFile(current.runtime, capture.path);
  expect(removeScreenshotTempFile(current.runtime, taken)).toBe(true);
  expect(() => validateScreenshotTempFile(current.runtime, join(root, 'x.png'))).toThrow('escaped its runtime root');
});

test('a new file never replaces something at its path', () => {
  const path = join(root, 'planted');
  // The link itself occupies the path, so creation fails whether or not its target exists.
  symlinkSync('/etc/hostname', path);
  expect(() => createPrivateScreenshotFile(path, 'x')).toThrow('EEXIST');
  mkdirSync(join(root, 'folder'));
  expect(() => createPrivateScreenshotFile(join(root, 'folder'), 'x')).toThrow('EEXIST');
  expect(readdirSync(root)).toContain('planted');
});

test.each(['', 'p.g', 'p-g', 'abcdefghijk'])('the extension "%s" is refused', (extension) => {
  expect(() => createScreenshotTempFile(current.runtime, extension)).toThrow('extension is invalid');
});

test.each(['', ' ', 'tmp'])('the temporary folder "%s" is refused', (path) => {
  expect(() => createScreenshotRuntime(path)).toThrow('Screenshot temporary root must be an absolute path');
});

test('a new start removes only the screenshots that a killed app has left behind', () => {
  // `spawnSync` returns after the process has ended, so its id stands for an app that is no longer
  // running.
  const processId = spawnSync('true').pid;
  const abandoned = join(root, `quorvanel-screenshot-${processId}-Ab12Cd`);
  // The renamed folder looks like one from the ended process. The next call finds its own folder
  // gone and creates another, which carries the id of a running process.
  renameSync(current.runtime.path, abandoned);
  folder.ensureScreenshotRuntime();
  // The name fits the pattern, but `lstatSync` sees a link and not a folder, so it stays.
  // Following it would delete the whole root.
  symlinkSync(root, join(root, `quorvanel-screenshot-${processId}-link00`));
  removeAbandonedScreenshots(root);
  expect(existsSync(abandoned)).toBe(false);
  // The new folder and the link are left.
  expect(readdirSync(root)).toHaveLength(2);
});
