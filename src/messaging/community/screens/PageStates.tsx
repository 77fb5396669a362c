import type { ReactNode } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { LoadFailure } from '../../../kit/lists/LoadFailure';
import { useWhenNear } from '../../../kit/lists/useWhenNear';
import type { CommunityPage } from '../communityState';

/** Loads the next rows before the user reaches the end. */
const LOAD_AHEAD = '600px 0px';
/**
 * Loads only while the gap is below the visible area. Otherwise the new rows would push away those that the user is
 * reading.
 */
const LOAD_FROM_ABOVE = '-100% 0px 600px';

interface PagedProps<Item> {
  page: CommunityPage<Item>;
  /** Set this if the page shows more than the rows of the list. */
  isEmpty?: boolean;
  /** Whether other rows follow the ones that are still to be loaded. */
  isFollowed?: boolean;
  loadingLabel: string;
  errorLabel: string;
  onLoad: (more: boolean) => void;
  empty: ReactNode;
  children: ReactNode;
}

/** The rows of a list, or its loading, error or empty state. */
export function Paged<Item>(props: PagedProps<Item>) {
  const { page, isFollowed = false, loadingLabel, errorLabel, onLoad, empty, children } = props;
  const { items, status, hasMore } = page;
  if (props.isEmpty ?? items.length === 0) {
    if (status === 'error') return <LoadFailure text={errorLabel} onRetry={() => onLoad(false)} />;
    return status === 'ready' ? empty : <LoadingLines label={loadingLabel} />;
  }
  return (
    <>
      {children}
      {status === 'error' ? (
        <LoadFailure text={errorLabel} onRetry={() => onLoad(hasMore)} />
      ) : (
        hasMore && (
          <LoadMore
            key={items.length}
            isFollowed={isFollowed}
            isLoading={status === 'loading'}
            onLoad={() => onLoad(true)}
          />
        )
      )}
    </>
  );
}

export function LoadingLines({ label }: { label: string }) {
  return (
    <div role="status" aria-label={label} className="qv-community-loading">
      {['34%', '78%', '92%', '60%'].map((width) => (
        <div key={width} className="qv-skeleton" style={{ width }} />
      ))}
    </div>
  );
}

interface LoadMoreProps {
  isFollowed: boolean;
  isLoading: boolean;
  onLoad: () => void;
}

/** Loads automatically when it comes near the viewport. */
function LoadMore({ isFollowed, isLoading, onLoad }: LoadMoreProps) {
  const { t } = useLocale();
  const ahead = isFollowed ? LOAD_FROM_ABOVE : LOAD_AHEAD;
  const place = useWhenNear(onLoad, { ahead, scroller: '.qv-community-scroller' });
  return (
    <div ref={place} className="qv-community-more">
      <Button variant="quiet" size="small" busy={isLoading} onClick={onLoad}>
        {t('community.load_more')}
      </Button>
    </div>
  );
}
