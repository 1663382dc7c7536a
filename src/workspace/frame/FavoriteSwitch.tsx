import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { addFavorite, removeFavorite } from '@/core/state/userSlice';
import { classNames } from '@/ui/kit';
import type { Command } from '@/workspace/commands/command';

/** A command's icon in its menu; a press adds the command to the favourites or takes it off. */
export function FavoriteSwitch({ command: { code, label, icon: Icon } }: { command: Command }) {
  const dispatch = useAppDispatch();
  const isFavorite = useAppSelector((state) =>
    state.auth.user.favoriteList.some((favorite) => favorite.shortLabel === code),
  );

  const toggle = () => {
    dispatch(isFavorite ? removeFavorite(code) : addFavorite({ shortLabel: code, label }));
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
      <Icon size={20} strokeWidth={1.75} aria-hidden />
    </button>
  );
}
