import type { CSSProperties } from 'react';
import { ZibboMascotIcon } from './ZibboMascotIcon';

export interface ProviderIconProps {
  /** A provider key; an unknown one shows the product's own mark. */
  provider: string;
  /** In pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

export function ProviderIcon({ size = 16, className, style }: ProviderIconProps) {
  return <ZibboMascotIcon size={size} className={className} style={{ pointerEvents: 'none', ...style }} />;
}
