/*
 * Answers the channels that save an image, a document or a printed PDF to a place the user picks.
 * A call first validates the payload, then asks for a path, and only then makes the content and
 * writes it, so an invalid payload opens no dialog. The lease that comes with the call is checked
 * again after the waits, because the page may lose its access in the meantime. A written path is
 * remembered in the temporary files, which lets the page reveal it later.
 */
import { existsSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import type { IpcResult } from '../../common/bridge/payloads';
import { isJsonObject } from '../../common/jsonObject';
import type { HostChannels } from '../hostChannels';
import type { HostTexts } from '../hostTexts';
import type { MainWindowLease, MainWindowLeaseGuard } from '../mainWindowLease';
import type { FileFilter, Platform } from '../platform/platform';
import type { HostWindows } from '../windows/hostWindows';
import { replaceFile } from './replaceFile';
import { validatePdfSavePayload, validateSavePayload } from './savePayloads';
import { fileExtensionOf, TEMP_FILE_MAX_BYTES } from './tempFilePayload';
import type { TemporaryFiles } from './temporaryFiles';

/**
 * Limits the bytes of Markdown and PDF documents, and also the HTML that is printed to a PDF.
 */
const GENERATED_DOCUMENT_MAX_BYTES = 25 * 1024 * 1024;
const DATA_EXPORT_MAX_BYTES = 500 * 1024 * 1024;
const PDF_READY_TIMEOUT_MS = 10_000;

/** An exported document may load images, but its scripts never run. */
const PDF_EXPORT_CONTENT_SECURITY_POLICY = [
  "default-src 'none'",
  "script-src 'none'",
  'img-src data: https: http:',
  "style-src 'unsafe-inline'",
  'font-src data:',
  "frame-src 'none'",
  "object-src 'none'",
  "base-uri 'none'",
].join('; ');

const PNG: FileFilter = { name: 'PNG Image', extensions: ['png'] };
const JPEG: FileFilter = { name: 'JPEG Image', extensions: ['jpg', 'jpeg'] };
const PDF: FileFilter = { name: 'PDF Document', extensions: ['pdf'] };

/**
 * Has its own name because it is also the fallback for a payload whose kind is unknown.
 */
const MARKDOWN = {
  kind: 'markdown',
  filter: { name: 'Markdown Document', extensions: ['md', 'markdown'] },
  maxBytes: GENERATED_DOCUMENT_MAX_BYTES,
};
/** The documents that a page creates itself. */
const DOCUMENTS = [
  MARKDOWN,
  { kind: 'pdf', filter: PDF, maxBytes: GENERATED_DOCUMENT_MAX_BYTES },
  { kind: 'json', filter: { name: 'JSON Document', extensions: ['json'] }, maxBytes: DATA_EXPORT_MAX_BYTES },
];

/** Registers the channels through which a page saves files where the user wants them. */
export function registerSaveDialogIpc(host: {
  channels: HostChannels;
  windows: Pick<HostWindows, 'get'>;
  mainLease: MainWindowLeaseGuard;
  platform: Pick<Platform, 'askSavePath' | 'printPdf'>;
  temporaryFiles: Pick<TemporaryFiles, 'rememberReturnedPath'>;
  getTexts(): Pick<HostTexts, 'saveAs'>;
}): void {
  const { channels, windows, mainLease, platform, temporaryFiles, getTexts } = host;

  channels.answerFileCall('dialog:save-image', async (lease, payload) => {
    // Has no `kind`, so the validation doesn't look at the payload's kind.
    const rule = { maxBytes: TEMP_FILE_MAX_BYTES, extensions: ['png', 'jpg', 'jpeg'] };
    const { bytes, defaultFileName } = validateSavePayload(payload, rule);
    // The validation has let through only png, jpg and jpeg, so whatever isn't PNG here is JPEG.
    // "cat.PNG" counts as PNG, because the extension is compared in lower case.
    const filter = fileExtensionOf(defaultFileName) === 'png' ? PNG : JPEG;
    // Uses the path exactly as the dialog returns it. Unlike for documents, no extension is added.
    return save(lease, await askPath(defaultFileName, filter), () => bytes);
  });

  channels.answerFileCall('dialog:save-file', async (lease, payload) => {
    // The payload isn't validated yet, hence the object check before its kind is read. An unknown
    // kind gets the Markdown rule, whose own `kind` then makes `validateSavePayload` throw.
    const { filter, ...rule } =
      DOCUMENTS.find(({ kind }) => isJsonObject(payload) && payload.kind === kind) ?? MARKDOWN;
    const { bytes, defaultFileName } = validateSavePayload(payload, { ...rule, extensions: filter.extensions });
    return save(lease, await askDocumentPath(defaultFileName, filter), () => bytes);
  });

  channels.answerFileCall('dialog:save-pdf', async (lease, payload) => {
    const { html, defaultFileName } = validatePdfSavePayload(payload, GENERATED_DOCUMENT_MAX_BYTES);
    // Printing is passed as a function, so that it starts only after a path is chosen and the
    // lease is checked. A canceled dialog prints nothing.
    return save(lease, await askDocumentPath(defaultFileName, PDF), () =>
      platform.printPdf(html, {
        policy: PDF_EXPORT_CONTENT_SECURITY_POLICY,
        readyLimitMs: PDF_READY_TIMEOUT_MS,
      }),
    );
  });

  function askPath(fileName: string, filter: FileFilter, folder?: string): Promise<string | null> {
    return platform.askSavePath({ title: getTexts().saveAs, fileName, folder, filter, parent: windows.get('main') });
  }

  /**
   * Adds the extension if it is missing. The dialog hasn't asked about replacing that file, so it opens again if the
   * file exists.
   */
  async function askDocumentPath(fileName: string, filter: FileFilter, folder?: string): Promise<string | null> {
    const chosen = await askPath(fileName, filter, folder);
    // Only the last part of the path is examined, so a dot in a folder name isn't taken for an
    // extension. With the Markdown filter, "/x/notes" continues as "/x/notes.md", but
    // "/x/notes.markdown" is returned as it is.
    if (chosen === null || filter.extensions.includes(fileExtensionOf(basename(chosen)))) return chosen;
    const path = `${chosen}.${filter.extensions[0]}`;
    // The new dialog suggests the completed name in the same folder. If the user accepts it, the
    // name has its extension and is returned above, so the repetition ends there, with a free name
    // or with a cancel.
    return existsSync(path) ? askDocumentPath(basename(path), filter, dirname(path)) : path;
  }

  /**
   * Writes the content. Throws if the page was reloaded or the account changed while the user chose or the content was
   * created.
   */
  async function save(
    lease: MainWindowLease,
    path: string | null,
    makeContent: () => Buffer | Promise<Buffer>,
  ): Promise<IpcResult> {
    // Comes before the lease check, so a canceled dialog is reported as canceled even if the lease
    // has been revoked.
    if (path === null) return { success: false, canceled: true };
    mainLease.assertLease(lease);
    const content = await makeContent();
    // Making the content can take a while, so the first check no longer proves anything. No other
    // wait lies between this check and the start of the write.
    mainLease.assertLease(lease);
    await replaceFile(path, content);
    // Reached only after a successful write, so a failed save doesn't make its path revealable.
    temporaryFiles.rememberReturnedPath(path);
    return { success: true, filePath: path };
  }
}
