/*
 * Builds one host for the file tests: real handlers, temporary files and PDF server on top of a
 * mocked platform. The result gives tests the channels to call, the mocks to inspect and the
 * folder to list.
 */
import { vi } from 'vitest';
import { createTestChannels } from '../createTestChannels.testing';
import { createTestFolder } from '../database/openTestProfile.testing';
import { HOST_TEXTS } from '../hostTexts';
import { registerClipboardIpc } from './clipboardIpc';
import { registerFileIpc } from './fileIpc';
import { createPdfServer } from './pdfServer';
import { registerSaveDialogIpc } from './saveDialogIpc';
import { createTemporaryFiles } from './temporaryFiles';

/**
 * In Latin-1, "\x89" stays one byte. UTF-8 would make it two, and the bytes would no longer begin
 * with a PNG signature.
 */
export const PNG = Buffer.from('\x89PNG\r\n\x1a\n and a picture', 'latin1');

/** Starts the file channels of a host with an empty temporary folder. Only the desktop is mocked. */
export function startTestFiles() {
  const folder = createTestFolder();
  const channels = createTestChannels();
  // By default, the save dialog answers null, as if canceled, so a test that saves must set a
  // path.
  const platform = {
    openFile: vi.fn(async (_path: string) => {}),
    revealFile: vi.fn(async (_path: string) => {}),
    clipboard: {
      writeText: vi.fn(async (_text: string) => {}),
      writeFile: vi.fn(async (_path: string) => {}),
      writeImage: vi.fn(async (_bytes: Uint8Array) => {}),
    },
    askSavePath: vi.fn(async (_options: { fileName: string }): Promise<string | null> => null),
    printPdf: vi.fn(async () => Buffer.from('%PDF')),
  };
  const host = {
    ...channels,
    channels,
    platform,
    temporaryFiles: createTemporaryFiles(folder),
    pdfServer: createPdfServer(),
    getTexts: () => HOST_TEXTS.en,
  };
  // All three share one host, so a path that one of them remembers is known to the others.
  registerFileIpc(host);
  registerClipboardIpc(host);
  registerSaveDialogIpc(host);
  return { ...host, folder };
}
