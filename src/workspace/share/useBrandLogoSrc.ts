import { useEffect, useState } from 'react';
import { imageUrlToDataUrl } from '../../composer/capture/imageUrlToDataUrl';

let loading: Promise<string | undefined> | null = null;

/** Returns the product's logo as a data URL, because an image that is rendered from the page can't load it. */
export function useBrandLogoSrc(): string | undefined {
  const [source, setSource] = useState<string>();
  useEffect(() => {
    loading ??= imageUrlToDataUrl('/icon-192.png').catch(() => undefined);
    void loading.then(setSource);
  }, []);
  return source;
}
