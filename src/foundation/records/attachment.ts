export interface Attachment {
  id: string;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  /** A `data:`, `blob:`, `http:` or `https:` address. */
  url: string;
  thumbnailBase64: string | null;
  width?: number;
  height?: number;
  /** "generated" for images that a model made. */
  origin?: string;
}
