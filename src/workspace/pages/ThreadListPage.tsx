import { type ReactNode, useState } from 'react';
import type { Conversation } from '../../foundation/records/conversation';
import { EmptyState } from '../../kit/lists/EmptyState';
import { SkeletonRows } from '../../kit/lists/SkeletonRows';
import { useScrollingClass } from '../../kit/lists/useScrollingClass';
import { SearchField } from '../../kit/SearchField';
import { ScrollSentinel } from './ScrollSentinel';
import { ThreadRow } from './ThreadRow';
import { useCloudThreads } from './useCloudThreads';
import './ThreadListPage.css';

const THREADS_PAGE_SIZE = 20;
const ROW_HEIGHT = 48;

interface ThreadListPageProps {
  title: string;
  subtitle?: string;
  /** Shown at the end of the heading. */
  action: ReactNode;
  searchPlaceholder: string;
  threads: readonly Conversation[];
  /**
   * For the web build, where the cloud lists the conversations: `cloudFilter` selects them, and `failureTitle` is shown
   * if the cloud doesn't respond.
   */
  cloudFilter?: 'starred';
  failureTitle: string;
  /** The name of the sort order. If it changes, the list starts again with its first rows. */
  order?: string;
  /** Returns what to show if there are no rows. */
  renderEmpty: (isSearching: boolean) => ReactNode;
}

/** A list of conversations that can be searched by title. Scrolling down adds more rows. */
export function ThreadListPage({
  title,
  subtitle,
  action,
  searchPlaceholder,
  threads,
  cloudFilter,
  failureTitle,
  order = '',
  renderEmpty,
}: ThreadListPageProps) {
  const [search, setSearch] = useState('');
  const [revealed, setRevealed] = useState({ list: '', count: THREADS_PAGE_SIZE });
  const scrollArea = useScrollingClass();

  const wanted = search.trim().toLowerCase();
  const cloud = useCloudThreads(search.trim(), cloudFilter);
  const found = threads.filter(({ id, title }) => title.toLowerCase().includes(wanted) && (cloud?.ids.has(id) ?? true));
  const list = `${order}:${wanted}`;
  const revealedCount = revealed.list === list ? revealed.count : THREADS_PAGE_SIZE;
  const shownCount = cloud ? found.length : revealedCount;

  /** Returns the rows, or what is shown instead of them. */
  function renderThreads(): ReactNode {
    if (cloud?.status === 'initial') return <SkeletonRows count={8} rowHeight={ROW_HEIGHT} />;
    if (found.length > 0) {
      return (
        <ul>
          {found.slice(0, shownCount).map((conversation) => (
            <ThreadRow key={conversation.id} conversation={conversation} />
          ))}
        </ul>
      );
    }
    if (cloud?.status === 'error') return <EmptyState icon="cloud" title={failureTitle} />;
    return renderEmpty(wanted !== '');
  }

  return (
    <div ref={scrollArea} className="qv-threads-page scrollbar-autohide">
      <header className="qv-threads-header">
        <div className="qv-threads-heading">
          <div>
            <h1 className="qv-page-title">{title}</h1>
            {subtitle && <p>{subtitle}</p>}
          </div>
          {action}
        </div>
        <SearchField value={search} placeholder={searchPlaceholder} onChange={setSearch} />
      </header>
      {renderThreads()}
      {cloud?.status === 'loading-more' && <SkeletonRows count={4} rowHeight={ROW_HEIGHT} />}
      {cloud?.cursor && <ScrollSentinel key={cloud.cursor} onNear={cloud.loadMore} />}
      {shownCount < found.length && (
        <ScrollSentinel
          key={`${shownCount}:${list}`}
          onNear={() => setRevealed({ list, count: shownCount + THREADS_PAGE_SIZE })}
        />
      )}
    </div>
  );
}
