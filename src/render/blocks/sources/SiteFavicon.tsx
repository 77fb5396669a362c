import { type CSSProperties, useState } from 'react';
import { faviconCandidates } from '../../../foundation/webSearch/webSources';
import './SiteFavicon.css';

interface SiteFaviconProps {
  domain: string;
  faviconUrl: string | null;
  /** False for a site that only a model named: requesting its icon could reveal something to that site. */
  isLoaded?: boolean;
  /** In px. */
  size?: number;
  style?: CSSProperties;
}

/** The icon of a website, or the first letter of its name until the icon has loaded. */
export function SiteFavicon({ domain, faviconUrl, isLoaded = true, size = 16, style }: SiteFaviconProps) {
  const [failed, setFailed] = useState<readonly string[]>([]);
  const [shownSrc, setShownSrc] = useState<string | null>(null);
  const candidates = isLoaded ? faviconCandidates(domain, faviconUrl) : [];
  const src = candidates.find((url) => !failed.includes(url));
  const isShown = src !== undefined && src === shownSrc;
  const box = {
    width: size,
    height: size,
    borderRadius: Math.max(3, Math.round(size * 0.22)),
    fontSize: Math.max(8, Math.round(size * 0.56)),
  };

  return (
    <span aria-hidden className="qv-site-favicon" data-shown={isShown || undefined} style={{ ...box, ...style }}>
      {!isShown && (domain.charAt(0).toUpperCase() || '•')}
      {src && (
        <img
          src={src}
          alt=""
          loading="lazy"
          draggable={false}
          referrerPolicy="no-referrer"
          onLoad={() => setShownSrc(src)}
          onError={() => setFailed((urls) => [...urls, src])}
        />
      )}
    </span>
  );
}
