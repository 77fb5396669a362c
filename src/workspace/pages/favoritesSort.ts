import { getBrowserStorage } from '../../foundation/accountStorage';
import type { Conversation } from '../../foundation/records/conversation';
import { getLocale } from '../../i18n/localeStore';

const STORAGE_KEY = 'quorvanel:favorites-sort';

export const FAVORITES_SORTS = ['recent', 'created', 'name'] as const;
export type FavoritesSort = (typeof FAVORITES_SORTS)[number];

export function readFavoritesSort(): FavoritesSort {
  try {
    const stored = getBrowserStorage()?.getItem(STORAGE_KEY);
    return FAVORITES_SORTS.find((sort) => sort === stored) ?? 'recent';
  } catch {
    return 'recent';
  }
}

export function writeFavoritesSort(sort: FavoritesSort): void {
  try {
    getBrowserStorage()?.setItem(STORAGE_KEY, sort);
  } catch {
    // The choice then lasts as long as the page.
  }
}

export function sortFavorites(favorites: readonly Conversation[], sort: FavoritesSort): Conversation[] {
  const { compare } = new Intl.Collator(getLocale());
  return favorites.toSorted((a, b) => {
    if (sort === 'name') return compare(a.title, b.title);
    const time = sort === 'created' ? 'createdAt' : 'updatedAt';
    return Date.parse(b[time]) - Date.parse(a[time]);
  });
}
