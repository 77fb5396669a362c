import { downloadFile } from '../../render/message/downloadFile';

/** `download-started`: browsers don't report how a download ends. */
export type SaveOutcome = 'saved' | 'canceled' | 'download-started';

const JPEG_QUALITY = 0.95;

const MEGABYTE = 1024 * 1024;

interface HostDialog {
  /** The host rejects larger files. */
  maxBytes: number;
  save(bridge: Bridge, bytes: Uint8Array, fileName: string): ReturnType<Bridge['saveFile']>;
}

const PICTURE: HostDialog = {
  maxBytes: 50 * MEGABYTE,
  save: (bridge, bytes, fileName) => bridge.saveImage(bytes, fileName),
};
const documentDialog = (kind: string, maxBytes: number): HostDialog => ({
  maxBytes,
  save: (bridge, bytes, fileName) => bridge.saveFile(bytes, fileName, kind),
});
const HOST_DIALOGS: Record<string, HostDialog> = {
  'image/png': PICTURE,
  'image/jpeg': PICTURE,
  'text/markdown': documentDialog('markdown', 25 * MEGABYTE),
  'application/pdf': documentDialog('pdf', 25 * MEGABYTE),
  'application/json': documentDialog('json', 500 * MEGABYTE),
};

/** Asks where to save a file. Downloads it instead if the host has no dialog for its type or size. */
export async function saveExport(file: Blob, fileName: string): Promise<SaveOutcome> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const dialog = HOST_DIALOGS[file.type.split(';')[0] ?? ''];
  if (!window.desktopBridge || !dialog || file.size > dialog.maxBytes) {
    downloadFile(bytes, fileName, file.type);
    return 'download-started';
  }
  const answer = await dialog.save(window.desktopBridge, bytes, fileName);
  if (answer.success) return 'saved';
  if (answer.canceled) return 'canceled';
  // Doesn't fall back to a download, because the user would look for the file only in the chosen folder.
  throw new Error(answer.error || `${fileName} could not be saved`);
}

export function canvasToPng(canvas: HTMLCanvasElement): Promise<Blob> {
  return canvasToImage(canvas, 'image/png');
}

export function canvasToImage(canvas: HTMLCanvasElement, mimeType: 'image/png' | 'image/jpeg'): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob(
      (blob) => {
        if (blob) resolve(blob);
        else reject(new Error(`A picture of ${canvas.width} × ${canvas.height} pixels could not be encoded`));
      },
      mimeType,
      JPEG_QUALITY,
    );
  });
}

type Bridge = NonNullable<typeof window.desktopBridge>;
