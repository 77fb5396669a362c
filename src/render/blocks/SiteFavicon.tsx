import type { CSSProperties, ReactNode } from 'react';

export interface SiteFaviconProps {
  domain: string;
  faviconUrl: string | null;
  /** In px. */
  size?: number;
  style?: CSSProperties;
}

/** The icon of a web site, or its first letter. */
export function SiteFavicon(_props: SiteFaviconProps): ReactNode {
  throw new Error('SiteFavicon is not built yet');
}
