import { useState } from 'react';

interface ImageWithFallback {
  /** The address to show now. */
  src: string | undefined;
  /** Neither address could be loaded. */
  failed: boolean;
  /** Takes the address that failed. */
  onError(src: string): void;
}

/** Shows the first of two addresses that loads. */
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
