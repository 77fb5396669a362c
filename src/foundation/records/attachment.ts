export interface Attachment {
  id: string;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  /**
   * A `data:`, `blob:`, `http:` or `https:` URL. `common/storedFileUrl.ts` has those of files in the local database.
   * Empty if the content is missing.
   */
  url: string;
  thumbnailBase64: string | null;
  width?: number;
  height?: number;
  /** "generated" for images created by a model. */
  origin?: string;
}
