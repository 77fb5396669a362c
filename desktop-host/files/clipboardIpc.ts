/*
 * Puts images and files from pages into the system clipboard. An image goes straight from memory
 * to the platform. A file is first written to a temporary directory, since the clipboard gets only
 * its path, and is then copied by a system command or, where there is none, by the platform.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { isJsonObject } from '../../common/jsonObject';
import type { HostChannels } from '../hostChannels';
import type { Platform } from '../platform/platform';
import { clipboardFileCommand } from './clipboardFileCommand';
import { TEMP_FILE_MAX_BYTES } from './tempFilePayload';
import type { TemporaryFiles } from './temporaryFiles';

/**
 * After this time `execFile` ends the command and rejects, so the copy fails and its file is
 * removed.
 */
const CLIPBOARD_COMMAND_TIMEOUT_MS = 10_000;

export function registerClipboardIpc(host: {
  channels: HostChannels;
  platform: Pick<Platform, 'clipboard'>;
  temporaryFiles: TemporaryFiles;
}): void {
  const { channels, platform, temporaryFiles } = host;

  channels.answer(
    'clipboard:copy-image',
    { from: ['main', 'quick-ask'], label: 'Image clipboard access', answersFailures: true },
    async (payload) => {
      // Stays outside the `try`, so that its messages aren't replaced by the one about decoding.
      const bytes = validateImageClipboardPayload(payload);
      try {
        await platform.clipboard.writeImage(bytes);
      } catch (error) {
        console.warn('[clipboard] Could not copy an image:', error);
        throw new Error('Image clipboard payload could not be decoded');
      }
      return { success: true };
    },
  );

  // The file is kept, because another program reads it only when the user pastes it.
  channels.answerFileCall('clipboard:copy-file', async (_lease, payload) => {
    const { path, directory } = temporaryFiles.createTempFile(payload, 'clipboard-copy');
    try {
      await copyFile(path);
    } catch (error) {
      temporaryFiles.removeTempDirectory(directory);
      throw error;
    }
    // Only after the copy has succeeded, so the path of a removed file is never remembered.
    // `shell:show-item-in-folder` accepts only remembered paths.
    temporaryFiles.rememberReturnedPath(path);
    return { success: true, tempPath: path };
  });

  async function copyFile(path: string): Promise<void> {
    const command = clipboardFileCommand(process.platform, path);
    if (!command) return platform.clipboard.writeFile(path);
    await promisify(execFile)(command.executable, command.args, {
      timeout: CLIPBOARD_COMMAND_TIMEOUT_MS,
      windowsHide: true,
      env: { ...process.env, ...command.environment },
    });
  }
}

function validateImageClipboardPayload(payload: unknown): Buffer {
  if (!isJsonObject(payload)) throw new Error('Image clipboard payload must be an object');
  const { buffer } = payload;
  // A buffer of exactly `TEMP_FILE_MAX_BYTES` is still accepted.
  if (!Buffer.isBuffer(buffer) || buffer.length === 0 || buffer.length > TEMP_FILE_MAX_BYTES) {
    throw new Error('Image clipboard bytes are invalid');
  }
  return buffer;
}
