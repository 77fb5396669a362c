/*
 * Shows the starred conversations in an order the user picks. The sort button reports a choice to
 * `changeSort`, which updates the state for this page and stores it for the next visit. The sorted
 * list then goes to `ThreadListPage` for searching and paging.
 */
import { useMemo, useState } from 'react';
import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { EmptyState } from '../../kit/lists/EmptyState';
import { FavoritesSortButton } from './FavoritesSortButton';
import { type FavoritesSort, readFavoritesSort, sortFavorites, writeFavoritesSort } from './favoritesSort';
import { ThreadListPage } from './ThreadListPage';

/** The list of starred conversations. */
export function FavoritesPage() {
  const { t } = useLocale();
  const conversations = useChatStore((state) => state.conversations);
  // Passes the function itself, so the stored order is read just once, when the page mounts.
  const [sort, setSort] = useState(readFavoritesSort);
  const favorites = useMemo(() => {
    // A star alone isn't enough: archived and ephemeral conversations stay off the page even when
    // starred.
    const starred = conversations.filter(({ starred, archived, ephemeral }) => starred && !archived && !ephemeral);
    return sortFavorites(starred, sort);
  }, [conversations, sort]);

  function changeSort(next: FavoritesSort) {
    // The state reorders the list now; the write below matters only when the page is next mounted.
    setSort(next);
    writeFavoritesSort(next);
  }

  return (
    <ThreadListPage
      title={t('chat.favorites.title')}
      subtitle={t('chat.favorites.subtitle')}
      action={<FavoritesSortButton sort={sort} onChange={changeSort} />}
      searchPlaceholder={t('chat.favorites.search_placeholder')}
      threads={favorites}
      cloudFilter="starred"
      failureTitle={t('chat.favorites.load_error')}
      order={sort}
      renderEmpty={() =>
        favorites.length > 0 ? (
          <EmptyState icon="search" title={t('chat.favorites.search_empty')} />
        ) : (
          <EmptyState icon="star" title={t('chat.favorites.empty')} subtitle={t('chat.favorites.empty_subtitle')} />
        )
      }
    />
  );
}
