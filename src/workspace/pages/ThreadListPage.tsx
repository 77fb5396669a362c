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
  /** At the end of the heading. */
  action: ReactNode;
  searchPlaceholder: string;
  threads: readonly Conversation[];
  /** For the web build, which has the cloud list them: which it lists, and what to say when it doesn't answer. */
  cloudFilter?: 'starred';
  failureTitle: string;
  /** Names the order of the threads: in another one, the list starts again with its first rows. */
  order?: string;
  /** What stands in the place of the rows when there are none. */
  renderEmpty: (isSearching: boolean) => ReactNode;
}

/** A page of conversations that can be searched by title and grows on the way down. */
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

  /** The rows, or what stands in their place. */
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
