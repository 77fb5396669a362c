import { randomUUID } from 'node:crypto';
import { isJsonObject } from '../../common/jsonObject';
import { fileExtensionOf, TEMP_FILE_MAX_BYTES, validateTempFileName } from './tempFilePayload';

export type PdfServer = ReturnType<typeof createPdfServer>;

/**
 * Serves a PDF to the page that has sent it, under a URL that ends in the file's name. The browser's viewer shows and
 * saves the PDF under this name. Only the latest one is kept, because a page shows one at a time.
 */
export function createPdfServer() {
  let latest: { path: string; bytes: Buffer } | undefined;

  return {
    /** Returns the path of the URL. Throws if the payload isn't a PDF. */
    serve(payload: unknown): string {
      if (!isJsonObject(payload)) throw new Error('PDF payload must be an object');
      const { buffer, fileName } = payload;
      if (!Buffer.isBuffer(buffer) || buffer.length > TEMP_FILE_MAX_BYTES) throw new Error('PDF bytes are invalid');
      const name = validateTempFileName(fileName);
      if (fileExtensionOf(name) !== 'pdf') throw new Error('PDF file name is invalid');
      const path = `/documents/${randomUUID()}/${encodeURIComponent(name)}`;
      latest = { path, bytes: buffer };
      return path;
    },

    answer({ url }: Pick<Request, 'url'>): Response | undefined {
      if (!latest || new URL(url).pathname !== latest.path) return undefined;
      const headers = { 'content-type': 'application/pdf', 'x-content-type-options': 'nosniff' };
      return new Response(new Uint8Array(latest.bytes), { headers });
    },
  };
}
