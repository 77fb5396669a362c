const ALONE = { width: 192, height: 144 };
const AMONG_OTHERS = { width: 112, height: 112 };

/** In px: as large as the limits allow, in the picture's own proportions, and never larger than the picture. */
export function attachmentTileSize(
  { width, height }: { width?: number; height?: number },
  imageCount: number,
): { width: number; height: number } {
  const limit = imageCount === 1 ? ALONE : AMONG_OTHERS;
  return fitPicture({ width, height }, limit) ?? limit;
}

/** The size of a picture within the limit, before the picture itself is there; null while its own is unknown. */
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
