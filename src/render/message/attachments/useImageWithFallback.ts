import { useState } from 'react';

interface ImageWithFallback {
  /** The URL to show now. */
  src: string | undefined;
  /** Neither URL could be loaded. */
  failed: boolean;
  /** Call this with the URL that failed to load. */
  onError(src: string): void;
}

/** Returns the first of two URLs that loads. */
export function useImageWithFallback(
  primary: string | null | undefined,
  fallback: string | null | undefined,
): ImageWithFallback {
  const [broken, setBroken] = useState<readonly string[]>([]);
  const addresses = [primary, fallback].filter((address) => Boolean(address)) as string[];
  const src = addresses.find((address) => !broken.includes(address));
  return {
    src,
    failed: addresses.length > 0 && src === undefined,
    onError: (address) => setBroken((known) => [...known, address]),
  };
}
