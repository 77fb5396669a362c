/*
 * Keeps the chosen order of the favorites in device storage and applies it to a list of
 * conversations.
 */
import { readDeviceStorage, writeDeviceStorage } from '../../foundation/device/deviceStorage';
import type { Conversation } from '../../foundation/records/conversation';
import { getLocale } from '../../i18n/localeStore';

const STORAGE_KEY = 'quorvanel:favorites-sort';

export const FAVORITES_SORTS = ['recent', 'created', 'name'] as const;
export type FavoritesSort = (typeof FAVORITES_SORTS)[number];

export function readFavoritesSort(): FavoritesSort {
  const stored = readDeviceStorage(STORAGE_KEY);
  // A missing or unknown stored value falls back to 'recent', so the result is a valid order.
  return FAVORITES_SORTS.find((sort) => sort === stored) ?? 'recent';
}

export function writeFavoritesSort(sort: FavoritesSort): void {
  writeDeviceStorage(STORAGE_KEY, sort);
}

export function sortFavorites(favorites: readonly Conversation[], sort: FavoritesSort): Conversation[] {
  const { compare } = new Intl.Collator(getLocale());
  return favorites.toSorted((a, b) => {
    if (sort === 'name') return compare(a.title, b.title);
    const time = sort === 'created' ? 'createdAt' : 'updatedAt';
    // Subtracting a from b puts the latest time first. Titles, by contrast, ascend.
    return Date.parse(b[time]) - Date.parse(a[time]);
  });
}
