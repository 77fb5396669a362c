import { useState } from 'react';
import { AppIcon } from '../../kit/icons/AppIcon';
import { openDescriptionLink, tokenizeModelDescription } from '../../render/message/modelCard/modelDescription';
import './ComposerNoticeBanner.css';

export interface ComposerBanner {
  id: string;
  variant: 'info' | 'warning';
  /** Links are written as in Markdown. */
  message: string;
  /** Default: true. */
  dismissible?: boolean;
}

/**
 * A strip at the upper edge of the composer's card. A dismissed banner stays hidden as long as the composer is mounted.
 */
export function ComposerNoticeBanner({ banner }: { banner: ComposerBanner | null }) {
  const [dismissedIds, setDismissedIds] = useState<readonly string[]>([]);
  if (!banner || dismissedIds.includes(banner.id)) return null;
  return (
    <div className={`qv-composer-banner qv-composer-banner--${banner.variant}`} role="status">
      <AppIcon name="info" size={16} />
      <span>
        {tokenizeModelDescription(banner.message).map((part, index) =>
          part.type === 'text' ? (
            part.value
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text never change places
            <button key={index} type="button" onClick={() => openDescriptionLink(part.url)}>
              {part.text}
            </button>
          ),
        )}
      </span>
      {banner.dismissible !== false && (
        <button
          type="button"
          className="qv-composer-banner-close"
          aria-label="Dismiss"
          onClick={() => setDismissedIds([...dismissedIds, banner.id])}
        >
          <AppIcon name="close" size={10} strokeWidth={2.5} />
        </button>
      )}
    </div>
  );
}
