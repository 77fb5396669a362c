import { useEffect, useMemo, useRef, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../shell/kit/Button';
import { EmptyState } from '../../shell/kit/EmptyState';
import { SearchField } from '../../shell/kit/SearchField';
import { useScrollingClass } from '../../shell/kit/useScrollingClass';
import { exitToHome } from '../newChatActions';
import { ThreadRow } from './ThreadRow';
import './AllThreadsPage.css';

const ALL_THREADS_PAGE_SIZE = 20;
/** More rows come when the last one is this near. */
const LIST_SCROLL_AHEAD = '240px';

/** Every conversation, newest first. */
export function AllThreadsPage() {
  const { t } = useLocale();
  const conversations = useChatStore((state) => state.conversations);
  const [search, setSearch] = useState('');
  const [revealedCount, setRevealedCount] = useState(ALL_THREADS_PAGE_SIZE);
  const scrollArea = useScrollingClass();

  const threads = useMemo(() => listThreads(conversations), [conversations]);
  const wanted = search.trim().toLowerCase();
  const found = threads.filter(({ title }) => title.toLowerCase().includes(wanted));

  return (
    <div ref={scrollArea} className="qv-threads-page scrollbar-autohide">
      <header className="qv-threads-header">
        <div className="qv-threads-heading">
          <h1 className="qv-page-title">{t('chat.all_threads.title')}</h1>
          <Button variant="primary" icon="plus" onClick={exitToHome}>
            {t('chat.new_conversation')}
          </Button>
        </div>
        <SearchField
          value={search}
          placeholder={t('chat.search_conversations')}
          onChange={(next) => {
            setSearch(next);
            setRevealedCount(ALL_THREADS_PAGE_SIZE);
          }}
        />
      </header>
      {found.length > 0 ? (
        <ul>
          {found.slice(0, revealedCount).map((conversation) => (
            <ThreadRow key={conversation.id} conversation={conversation} />
          ))}
        </ul>
      ) : threads.length === 0 && !wanted ? (
        <EmptyState icon="chats" title={t('chat.recent.empty')} subtitle={t('chat.recent.empty_subtitle')} />
      ) : (
        <EmptyState icon="search" title={t('messages.search.empty')} />
      )}
      {revealedCount < found.length && (
        <ScrollSentinel key={revealedCount} onNear={() => setRevealedCount(revealedCount + ALL_THREADS_PAGE_SIZE)} />
      )}
    </div>
  );
}

/** Other places list what is archived or belongs to a notebook. */
function listThreads(conversations: readonly Conversation[]): Conversation[] {
  return conversations
    .filter(({ archived, ephemeral, notebookId }) => !archived && !ephemeral && !notebookId)
    .sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
}

/** Tells once that the end of a list has come near. Give it a new `key` for the next time. */
function ScrollSentinel({ onNear }: { onNear: () => void }) {
  const sentinel = useRef<HTMLDivElement>(null);
  const latest = useRef(onNear);
  useEffect(() => {
    if (!sentinel.current) return;
    // One call may bring several crossings, in the order in which they happened.
    const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && latest.current(), {
      root: sentinel.current.closest('.scrollbar-autohide'),
      rootMargin: LIST_SCROLL_AHEAD,
    });
    observer.observe(sentinel.current);
    return () => observer.disconnect();
  }, []);
  return <div ref={sentinel} className="qv-scroll-sentinel" />;
}
