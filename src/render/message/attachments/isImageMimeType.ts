const IMAGE_TYPES = ['png', 'jpeg', 'jpg', 'gif', 'webp', 'svg+xml', 'bmp'];

/** Whether the page can show files of this type as a picture. */
export function isImageMimeType(mimeType: string): boolean {
  return IMAGE_TYPES.some((type) => mimeType === `image/${type}`);
}
