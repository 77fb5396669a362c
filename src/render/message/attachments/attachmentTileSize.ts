const ALONE = { width: 192, height: 144 };
const AMONG_OTHERS = { width: 112, height: 112 };

/**
 * Returns the size of an image's tile in px: as large as the limits allow, in the proportions of the image, and never
 * larger than the image.
 */
export function attachmentTileSize(
  { width, height }: { width?: number; height?: number },
  imageCount: number,
): { width: number; height: number } {
  const limit = imageCount === 1 ? ALONE : AMONG_OTHERS;
  return fitPicture({ width, height }, limit) ?? limit;
}

/** Returns the size that an image will have within the limit, or null if its own size is unknown. */
export function fitPicture(
  { width, height }: { width?: number; height?: number },
  limit: { width: number; height: number },
): { width: number; height: number } | null {
  if (!isLength(width) || !isLength(height)) return null;
  const scale = Math.min(limit.width / width, limit.height / height, 1);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

function isLength(value: number | undefined): value is number {
  return value !== undefined && Number.isFinite(value) && value > 0;
}
