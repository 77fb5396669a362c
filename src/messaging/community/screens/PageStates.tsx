import type { ReactNode } from 'react';
import { useLocale } from '../../../i18n/localeStore';
import { Button } from '../../../kit/Button';
import { LoadFailure } from '../../../kit/LoadFailure';
import { useWhenNear } from '../../../kit/useWhenNear';
import type { CommunityPage } from '../communityState';

/** The next rows come before the reader sees that they were missing. */
const LOAD_AHEAD = '600px 0px';

interface PagedProps<Item> {
  page: CommunityPage<Item>;
  /** Given where the page has other rows, too. */
  isEmpty?: boolean;
  loadingLabel: string;
  errorLabel: string;
  onLoad: (more: boolean) => void;
  empty: ReactNode;
  children: ReactNode;
}

/** The rows of a list, or what stands in their place while there are none. */
export function Paged<Item>(props: PagedProps<Item>) {
  const { page, loadingLabel, errorLabel, onLoad, empty, children } = props;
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
        hasMore && <LoadMore key={items.length} isLoading={status === 'loading'} onLoad={() => onLoad(true)} />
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

/** Presses itself when it comes near. */
function LoadMore({ isLoading, onLoad }: { isLoading: boolean; onLoad: () => void }) {
  const { t } = useLocale();
  const place = useWhenNear(onLoad, { ahead: LOAD_AHEAD, scroller: '.qv-community-scroller' });
  return (
    <div ref={place} className="qv-community-more">
      <Button variant="quiet" size="small" busy={isLoading} onClick={onLoad}>
        {t('community.load_more')}
      </Button>
    </div>
  );
}
