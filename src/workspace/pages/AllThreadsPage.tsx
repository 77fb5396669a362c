/*
 * Renders the page of all conversations. It reads them from the chat store, narrows and sorts them
 * with `listThreads`, and hands the result to `ThreadListPage`, which does the searching and adds
 * rows on scroll.
 */
import { useMemo } from 'react';
import { useChatStore } from '../../chat/chatStore';
import type { Conversation } from '../../foundation/records/conversation';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { EmptyState } from '../../kit/lists/EmptyState';
import { exitToHome } from '../newChatActions';
import { isListedThread } from './isListedThread';
import { ThreadListPage } from './ThreadListPage';

/** The list of all conversations, newest first. */
export function AllThreadsPage() {
  const { t } = useLocale();
  const conversations = useChatStore((state) => state.conversations);
  // Filters and sorts again only when the store holds a new array, not on each render.
  const threads = useMemo(() => listThreads(conversations), [conversations]);
  return (
    <ThreadListPage
      title={t('chat.all_threads.title')}
      action={
        <Button variant="primary" icon="plus" onClick={exitToHome}>
          {t('chat.new_conversation')}
        </Button>
      }
      searchPlaceholder={t('chat.search_conversations')}
      threads={threads}
      failureTitle={t('common.action_failed')}
      renderEmpty={(isSearching) =>
        isSearching ? (
          <EmptyState icon="search" title={t('messages.search.empty')} />
        ) : (
          <EmptyState icon="chats" title={t('chat.recent.empty')} subtitle={t('chat.recent.empty_subtitle')} />
        )
      }
    />
  );
}

function listThreads(conversations: readonly Conversation[]): Conversation[] {
  // `filter` returns a new array, so the in-place `sort` leaves the store's own array in its
  // order. Subtracting a from b puts the later time first: an update on 3 February comes before
  // one on 1 February.
  return conversations.filter(isListedThread).sort((a, b) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt));
}
