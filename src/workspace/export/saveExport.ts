import { downloadFile } from '../../render/message/downloadFile';

type SaveOutcome = 'saved' | 'canceled';

const JPEG_QUALITY = 0.95;

/** What the host's dialogs save, by the type of the file. */
const SAVED_BY_HOST: Record<string, (bytes: Uint8Array, fileName: string) => Promise<SaveOutcome | null>> = {
  'image/png': (bytes, fileName) => saveWithHost((bridge) => bridge.saveImage(bytes, fileName)),
  'image/jpeg': (bytes, fileName) => saveWithHost((bridge) => bridge.saveImage(bytes, fileName)),
  'text/markdown': (bytes, fileName) => saveWithHost((bridge) => bridge.saveFile(bytes, fileName, 'markdown')),
};

/** Asks where to save a file. What the host has no dialog for, or refuses, becomes an ordinary download. */
export async function saveExport(file: Blob, fileName: string): Promise<SaveOutcome> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const answer = await SAVED_BY_HOST[file.type.split(';')[0] ?? '']?.(bytes, fileName);
  if (answer) return answer;
  downloadFile(bytes, fileName, file.type);
  return 'saved';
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

async function saveWithHost(save: (bridge: Bridge) => ReturnType<Bridge['saveFile']>): Promise<SaveOutcome | null> {
  const answer = window.desktopBridge && (await save(window.desktopBridge).catch(() => null));
  if (answer?.success) return 'saved';
  return answer?.canceled ? 'canceled' : null;
}
