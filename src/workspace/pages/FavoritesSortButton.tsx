/*
 * A chip that shows the current sort order and opens a menu to change it. It keeps no order of its
 * own: the parent passes `sort` in and gets the choice back through `onChange`. The labels come
 * from translation keys that end in the name of the order, so each entry in `FAVORITES_SORTS`
 * needs a matching key.
 */
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { FAVORITES_SORTS, type FavoritesSort } from './favoritesSort';

interface FavoritesSortButtonProps {
  sort: FavoritesSort;
  onChange: (next: FavoritesSort) => void;
}

export function FavoritesSortButton({ sort, onChange }: FavoritesSortButtonProps) {
  const { t } = useLocale();
  // `anchor` is set while the menu is open. It serves both as the condition for rendering the menu
  // and as the element the menu is placed at.
  const { anchor, close, menuButton } = useMenuButton();
  return (
    <>
      <button
        type="button"
        className="qv-chip"
        aria-label={`${t('chat.favorites.sort_label')}: ${t(`chat.favorites.sort_${sort}`)}`}
        {...menuButton}
      >
        <AppIcon name="sort" size={14} />
        {t(`chat.favorites.sort_${sort}`)}
        <AppIcon name="chevronDown" size={13} />
      </button>
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" ariaLabel={t('chat.favorites.sort_label')} onClose={close}>
          {FAVORITES_SORTS.map((option) => (
            <PopoverMenuItem
              key={option}
              label={t(`chat.favorites.sort_${option}`)}
              checked={option === sort}
              onClick={() => {
                // Also called when the current order is picked again, so `onChange` has to accept
                // an unchanged value.
                onChange(option);
                close();
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
