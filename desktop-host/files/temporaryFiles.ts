import { createHash, randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type TempFilePurpose, type ValidatedTempFile, validateTempFilePayload } from './tempFilePayload';
import { toPlatformFileName } from './toPlatformFileName';

export type TemporaryFiles = ReturnType<typeof createTemporaryFiles>;

export interface TempFileRef {
  readonly directory: string;
  readonly path: string;
}

/** How many returned paths are remembered. The oldest are forgotten first. */
const REVEAL_PATH_CAPACITY = 256;

/** Folder names begin with "quorvanel-" and one of these, so that a later start can find folders left by a crash. */
const DIRECTORY_KINDS = {
  'clipboard-copy': 'clipboard',
  'renderer-stage': 'stage',
  'native-preview': 'preview',
} satisfies Record<TempFilePurpose, string>;

/**
 * Manages the files that pages create for other programs. Each is in its own folder, which only the user can open, and
 * is deleted at the latest when the app quits.
 */
export function createTemporaryFiles(temporaryFolder = tmpdir()) {
  /** By the folder of each file. */
  const files = new Map<string, TempFileRef & { imageHash?: string }>();
  /** The paths that pages have received, and may therefore reveal in the file manager. The latest is last. */
  const returnedPaths = new Set<string>();

  const findFile = (isWanted: (file: { path: string; imageHash?: string }) => boolean) =>
    [...files.values()].find(isWanted);

  function removeTempDirectory(directory: string): void {
    const file = files.get(directory);
    if (!file) return;
    rmSync(directory, { recursive: true, force: true });
    files.delete(directory);
    returnedPaths.delete(file.path);
  }

  return {
    removeTempDirectory,

    /**
     * Writes a page's payload to a new file. Throws if the payload isn't valid for the purpose. The same image is
     * staged only once.
     */
    createTempFile(payload: unknown, purpose: TempFilePurpose): TempFileRef {
      const file = validateTempFilePayload(payload, purpose);
      const imageHash = purpose === 'renderer-stage' ? stageContentHash(file) : undefined;
      const staged = imageHash && findFile((it) => it.imageHash === imageHash);
      if (staged) {
        if (existsSync(staged.path)) return staged;
        removeTempDirectory(staged.directory);
      }

      const directory = join(temporaryFolder, `quorvanel-${DIRECTORY_KINDS[purpose]}-${randomUUID()}`);
      const name =
        purpose === 'native-preview'
          ? `${randomUUID()}.${file.physicalExtension}`
          : toPlatformFileName(file.displayFileName);
      const created = { directory, path: join(directory, name), imageHash };
      mkdirSync(directory, { mode: 0o700 });
      files.set(directory, created);
      try {
        writeFileSync(created.path, file.bytes, { flag: 'wx', mode: 0o600 });
      } catch (error) {
        removeQuietly(directory);
        throw error;
      }
      return created;
    },

    /** Lets pages reveal this file from now on. A staged image is deleted when its path is forgotten. */
    rememberReturnedPath(path: string): void {
      returnedPaths.delete(path);
      returnedPaths.add(path);
      for (const oldest of [...returnedPaths].slice(0, -REVEAL_PATH_CAPACITY)) {
        returnedPaths.delete(oldest);
        const staged = findFile((it) => it.path === oldest && it.imageHash !== undefined);
        if (staged) removeQuietly(staged.directory);
      }
    },

    isReturnedPath: (path: string): boolean => returnedPaths.has(path),

    removeAllTempDirectories(): void {
      for (const directory of files.keys()) removeQuietly(directory);
    },
  };

  function removeQuietly(directory: string): void {
    try {
      removeTempDirectory(directory);
    } catch {
      // A later start removes it.
    }
  }
}

function stageContentHash({ bytes, displayFileName, mimeType = '' }: ValidatedTempFile): string {
  const hash = createHash('sha256').update('quorvanel-renderer-stage-v1\0');
  for (const text of [displayFileName, mimeType]) {
    const length = Buffer.alloc(4);
    length.writeUInt32BE(Buffer.byteLength(text));
    hash.update(length).update(text);
  }
  return hash.update(bytes).digest('hex');
}
