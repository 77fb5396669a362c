export interface Attachment {
  id: string;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  /** A `data:`, `blob:`, `http:` or `https:` URL. */
  url: string;
  thumbnailBase64: string | null;
  width?: number;
  height?: number;
  /** "generated" for images created by a model. */
  origin?: string;
}
