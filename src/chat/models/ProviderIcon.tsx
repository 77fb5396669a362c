import type { CSSProperties } from 'react';
import './ProviderIcon.css';
import { PROVIDER_ICONS } from './providerIcons';
import { ZibboMascotIcon } from './ZibboMascotIcon';

interface ProviderIconProps {
  /** A provider key. An unknown one shows the product's own logo. */
  provider: string;
  /** In pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

/** The logo of the company that made a model. Hidden from screen readers, which read the name beside it. */
export function ProviderIcon({ provider, size = 16, className, style }: ProviderIconProps) {
  const mark = PROVIDER_ICONS.get(provider);
  if (!mark) return <ZibboMascotIcon size={size} className={className} style={{ pointerEvents: 'none', ...style }} />;
  return (
    <span
      aria-hidden
      className={className ? `qv-provider-icon ${className}` : 'qv-provider-icon'}
      style={{ width: size, height: size, color: mark.color, ...style }}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the markup ships with the app.
      dangerouslySetInnerHTML={{ __html: mark.svg }}
    />
  );
}
