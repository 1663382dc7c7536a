import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { addFavorite, removeFavorite } from '@/core/state/userSlice';
import { classNames } from '@/ui/kit';
import { MenuIcon } from '@/workspace/commands/MenuIcon';
import { findCommand, type MenuGroup } from '@/workspace/commands/toolbarMenus';

/** A command's icon in its menu; a press adds the command to the favourites or takes it off. */
export function FavoriteSwitch({ group, code }: { group: MenuGroup; code: string }) {
  const dispatch = useAppDispatch();
  const isFavorite = useAppSelector((state) =>
    state.auth.user.favoriteList.some((favorite) => favorite.shortLabel === code),
  );

  const toggle = () => {
    if (isFavorite) {
      dispatch(removeFavorite(code));
      return;
    }
    const label = findCommand(group, code)?.label;
    if (label) dispatch(addFavorite({ shortLabel: code, label }));
  };

  return (
    <button
      type="button"
      tabIndex={-1}
      aria-pressed={isFavorite}
      title={isFavorite ? '즐겨찾기 해제' : '즐겨찾기 추가'}
      className={classNames('favorite-switch favorite-switch-live', isFavorite && 'text-amber-500')}
      onClick={(event) => {
        // The menu stays open, and the command does not run.
        event.stopPropagation();
        toggle();
      }}
    >
      <MenuIcon shortLabel={code} />
    </button>
  );
}
