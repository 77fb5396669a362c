import { type ReactNode, useState } from 'react';
import type { Conversation } from '../../foundation/records/conversation';
import { SearchField } from '../../shell/kit/SearchField';
import { useScrollingClass } from '../../shell/kit/useScrollingClass';
import { ScrollSentinel } from './ScrollSentinel';
import { ThreadRow } from './ThreadRow';
import './ThreadListPage.css';

const THREADS_PAGE_SIZE = 20;

interface ThreadListPageProps {
  title: string;
  subtitle?: string;
  /** At the end of the heading. */
  action: ReactNode;
  searchPlaceholder: string;
  threads: readonly Conversation[];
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
  order = '',
  renderEmpty,
}: ThreadListPageProps) {
  const [search, setSearch] = useState('');
  const [revealed, setRevealed] = useState({ list: '', count: THREADS_PAGE_SIZE });
  const scrollArea = useScrollingClass();

  const wanted = search.trim().toLowerCase();
  const found = threads.filter((thread) => thread.title.toLowerCase().includes(wanted));
  const list = `${order}:${wanted}`;
  const revealedCount = revealed.list === list ? revealed.count : THREADS_PAGE_SIZE;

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
      {found.length > 0 ? (
        <ul>
          {found.slice(0, revealedCount).map((conversation) => (
            <ThreadRow key={conversation.id} conversation={conversation} />
          ))}
        </ul>
      ) : (
        renderEmpty(wanted !== '')
      )}
      {revealedCount < found.length && (
        <ScrollSentinel
          key={`${revealedCount}:${list}`}
          onNear={() => setRevealed({ list, count: revealedCount + THREADS_PAGE_SIZE })}
        />
      )}
    </div>
  );
}
