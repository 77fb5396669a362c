const ALONE = { width: 192, height: 144 };
const AMONG_OTHERS = { width: 112, height: 112 };

/** In px: as large as the limits allow, in the picture's own proportions, and never larger than the picture. */
export function attachmentTileSize(
  { width, height }: { width?: number; height?: number },
  imageCount: number,
): { width: number; height: number } {
  const limit = imageCount === 1 ? ALONE : AMONG_OTHERS;
  if (!isLength(width) || !isLength(height)) return limit;
  const scale = Math.min(limit.width / width, limit.height / height, 1);
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) };
}

function isLength(value: number | undefined): value is number {
  return value !== undefined && Number.isFinite(value) && value > 0;
}
