/*
 * Declares the image lightbox component and its URL and close props.
 */
import type { ReactNode } from 'react';

export interface ImageLightboxProps {
  url: string;
  onClose: () => void;
}

export function ImageLightbox(_props: ImageLightboxProps): ReactNode {
  throw new Error('ImageLightbox is not built yet');
}
