import { useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { WebSource } from '../../../foundation/records/webSource';
import { hostnameWithoutWww } from '../../../foundation/webSearch/webSources';
import { SiteFavicon } from './SiteFavicon';
import './CitationPreviewCard.css';

const MARGIN = 12;
const GAP = 8;

export interface CitationPreview {
  url: string;
  /** Null if no search of the reply found the page. */
  source: WebSource | null;
  /** The position of the link, in window pixels. */
  anchorRect: DOMRect;
}

export function CitationPreviewCard({ preview }: { preview: CitationPreview }) {
  const { url, source, anchorRect } = preview;
  const card = useRef<HTMLDivElement>(null);
  const [position, setPosition] = useState<{ top: number; left: number } | null>(null);
  const domain = source?.domain ?? hostnameWithoutWww(url);

  useLayoutEffect(() => {
    if (!card.current) return;
    const { offsetWidth: width, offsetHeight: height } = card.current;
    const centred = anchorRect.left + anchorRect.width / 2 - width / 2;
    const above = anchorRect.top - height - GAP;
    setPosition({
      left: Math.min(Math.max(MARGIN, centred), window.innerWidth - width - MARGIN),
      top: above >= MARGIN ? above : anchorRect.bottom + GAP,
    });
  }, [anchorRect]);

  return createPortal(
    <div ref={card} className="qv-citation-card" style={position ?? { visibility: 'hidden' }}>
      <div className="qv-citation-card-site">
        <SiteFavicon
          domain={domain}
          faviconUrl={source?.faviconUrl ?? null}
          isLoaded={source !== null}
          style={{ borderRadius: 4 }}
        />
        <span className="qv-truncate">{domain || url}</span>
      </div>
      {source ? (
        <>
          <div className="qv-citation-card-title" dir="auto">
            {source.title}
          </div>
          {source.snippet && (
            <div className="qv-citation-card-snippet" dir="auto">
              {source.snippet}
            </div>
          )}
        </>
      ) : (
        <div className="qv-citation-card-url qv-truncate">{url}</div>
      )}
    </div>,
    document.body,
  );
}
