/*
 * Writes data from a page to temporary files, and opens, serves or reveals them. A page sends
 * contents, not paths. The one exception is revealing a file, where the path must be one that
 * `temporaryFiles` has remembered as returned.
 */
import { existsSync } from 'node:fs';
import type { HostChannels } from '../hostChannels';
import type { Platform } from '../platform/platform';
import type { SenderChecks } from '../senderChecks';
import type { PdfServer } from './pdfServer';
import type { TemporaryFiles } from './temporaryFiles';

/**
 * Registers the channels through which a page passes its data to other programs. They give it no access to other files.
 */
export function registerFileIpc(host: {
  channels: HostChannels;
  senderChecks: Pick<SenderChecks, 'assertMainDocumentSender'>;
  platform: Pick<Platform, 'openFile' | 'revealFile'>;
  temporaryFiles: TemporaryFiles;
  pdfServer: Pick<PdfServer, 'serve'>;
}): void {
  const { channels, senderChecks, platform, temporaryFiles, pdfServer } = host;

  channels.answerFileCall('file:stage', (_lease, payload) => {
    const { path } = temporaryFiles.createTempFile(payload, 'renderer-stage');
    // Without this, the page couldn't show the staged file in its folder later.
    temporaryFiles.rememberReturnedPath(path);
    return { success: true, tempPath: path };
  });

  channels.answerFileCall('file:serve-pdf', (_lease, payload) => ({ success: true, data: pdfServer.serve(payload) }));

  channels.answerFileCall('shell:open-file', async (_lease, payload) => {
    const { path, directory } = temporaryFiles.createTempFile(payload, 'native-preview');
    try {
      await platform.openFile(path);
      // The file stays, because the other program may still be reading it. Its path is neither
      // returned nor remembered.
      return { success: true };
    } catch (error) {
      temporaryFiles.removeTempDirectory(directory);
      throw error;
    }
  });

  channels.answerChecked(
    'shell:show-item-in-folder',
    senderChecks.assertMainDocumentSender,
    async (_lease, path: unknown) => {
      // The disk is asked last, and all three cases give the same error, so a page can't find out
      // whether some other path exists.
      if (typeof path !== 'string' || !temporaryFiles.isReturnedPath(path) || !existsSync(path)) {
        throw new Error('The requested file was not returned by Quorvanel');
      }
      await platform.revealFile(path);
    },
  );
}
