/*
 * Calls the desktop bridge from within the page and checks the effects outside it: files on the
 * disk, the clipboard, and what the app asked the system to open. The file dialog is replaced by a
 * script, so that saving needs no user. The tests share one app and must run in order: the first
 * expects that nothing was opened before it, and the last one stops the app.
 */
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { IpcResult } from '../common/bridge/bridgeTypes';
import { type RunningApp, startApp } from './app';

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-e2e-files-'));
/**
 * Kept so that the original value can be put back after the tests, because the change below
 * affects the whole process.
 */
const path = process.env.PATH;
let app: RunningApp;

beforeAll(async () => {
  // Replaces the file dialog: always accepts the proposed name, in the test's folder.
  const dialog = `#!/bin/sh\nfor option; do case "$option" in --filename=*) echo "${folder}/$(basename -- "$option")";; esac; done`;
  // Carries the name of the real dialog program and prints the chosen path as that would. For
  // `--filename=/home/plans.md`, `basename` leaves `plans.md`, which is put into the test's
  // folder.
  writeFileSync(join(folder, 'zenity'), dialog);
  chmodSync(join(folder, 'zenity'), 0o755);
  // The folder goes first so that its script is found before an installed program of that name.
  // This must happen before the app starts, because a process gets its environment at its start.
  process.env.PATH = `${folder}:${path}`;
  app = await startApp({ signedInAs: 'mara@example.com' });
  await app.page.getByRole('button', { name: 'mara' }).waitFor();
});
afterAll(() => {
  process.env.PATH = path;
  rmSync(folder, { recursive: true });
});

test('the page saves a document as text and as PDF, and opens its folder', async () => {
  // The function runs in the page, so it can't use variables of the test. Only its result comes
  // back, as a copy.
  const [text, pdf] = await app.page.evaluate(async () => {
    const bridge = window.desktopBridge;
    const bytes = new TextEncoder().encode('# Plans');
    const saved = [
      await bridge?.saveFile(bytes, 'plans.md', 'markdown'),
      await bridge?.savePdf('<h1>Plans', 'plans.pdf'),
    ];
    await bridge?.showItemInFolder(saved[1]?.success ? (saved[1].filePath ?? '') : '');
    return saved as IpcResult[];
  });
  expect(text).toEqual({ success: true, filePath: join(folder, 'plans.md') });
  expect(pdf).toEqual({ success: true, filePath: join(folder, 'plans.pdf') });
  expect(readFileSync(join(folder, 'plans.md'), 'utf8')).toBe('# Plans');
  expect(readFileSync(join(folder, 'plans.pdf'), 'latin1')).toMatch(/^%PDF/);
  // Polls, because the opening may be recorded only after the bridge call has returned. The exact
  // list also shows that saving alone opened nothing.
  await expect.poll(() => app.openedLinks()).toEqual([folder]);
});

test('a script in a displayed PDF starts no other program', async () => {
  await app.page.evaluate(async () => {
    // `/OpenAction` runs the script as soon as the document is opened. The doubled backslashes
    // become single ones in the PDF, where they escape the parentheses within the string.
    const pdf = `%PDF-1.7
      1 0 obj <</Type/Catalog /Pages 2 0 R /OpenAction <</S/JavaScript /JS (this.mailDoc\\(false, "a@example.org"\\))>> >> endobj
      2 0 obj <</Type/Pages /Kids [3 0 R] /Count 1>> endobj
      3 0 obj <</Type/Page /Parent 2 0 R /MediaBox [0 0 9 9]>> endobj
      trailer <</Root 1 0 R>>`;
    const served = await window.desktopBridge?.servePdf(new TextEncoder().encode(pdf), 'a.pdf');
    const frame = document.createElement('iframe');
    if (served?.success && served.data) frame.src = served.data;
    document.body.append(frame);
  });
  // Chromium displays PDFs in a built-in extension. Without a frame of that kind the script would
  // never have had a chance to run, and the check below would prove nothing.
  const isViewer = (address: string) => address.startsWith('chrome-extension:');
  await expect.poll(() => app.page.frames().some((frame) => isViewer(frame.url()))).toBe(true);
  await setTimeout(1500); // the script needs about half a second
  expect(app.openedLinks().filter((link) => link.startsWith('mailto:'))).toEqual([]);
});

test('images and files are copied to the clipboard, and temporary copies are deleted when the app quits', async () => {
  const { picture, file, text } = await app.page.evaluate(async () => {
    const bridge = window.desktopBridge;
    // Width and height differ so that swapped sides would be noticed. The picture goes in as a
    // JPEG and is read back as a PNG.
    const canvas = new OffscreenCanvas(3, 2);
    canvas.getContext('2d')?.fillRect(0, 0, 3, 2);
    const bytes = new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer());
    await bridge?.copyImageToClipboard(bytes);
    const [item] = await navigator.clipboard.read();
    const { width, height } = await createImageBitmap((await item?.getType('image/png')) as Blob);
    const copied = await bridge?.copyFileToClipboard(bytes, 'a b.jpg', 'image/jpeg');
    await bridge?.openFile(bytes, 'a b.jpg');
    return { picture: [width, height], file: copied, text: await navigator.clipboard.readText() };
  });
  expect(picture).toEqual([3, 2]);
  expect(file).toEqual({ success: true, tempPath: text });
  // Opening the file was the last thing the page asked for, so its path is at the end. If there
  // were none, the empty string would fail the check for existence.
  const opened = app.openedLinks().at(-1) ?? '';
  expect([text, opened].map((it) => existsSync(it))).toEqual([true, true]);

  await app.stop();
  // Looks at the parent folders, so that an emptied folder left behind would fail too. The check
  // before the stop shows that the copies did exist.
  expect([text, opened].map((it) => existsSync(dirname(it)))).toEqual([false, false]);
});
