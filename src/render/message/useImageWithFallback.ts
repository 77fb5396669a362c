export interface ImageWithFallback {
  /** The address to show now. */
  src: string | undefined;
  /** Neither address could be loaded. */
  failed: boolean;
  /** Takes the address that failed: a late error of one that is no longer shown doesn't count. */
  onError(src: string): void;
}

export function useImageWithFallback(
  _primary: string | null | undefined,
  _fallback: string | null | undefined,
): ImageWithFallback {
  throw new Error('useImageWithFallback is not built yet');
}
