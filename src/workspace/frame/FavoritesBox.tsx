import { useAppSelector } from '@/core/state/store';
import type { Favorite } from '@/core/state/userSlice';
import { Tooltip } from '@/ui/kit';
import { canRun } from '@/workspace/commands/canRun';
import { MenuIcon } from '@/workspace/commands/MenuIcon';
import { findCommand, MENU_TITLES } from '@/workspace/commands/toolbarMenus';
import { useDisabledFavorites } from './useDisabledFavorites';

/** The favourites by command group, in the order of the menus; each group keeps the user's order. */
const groupFavorites = (favorites: Favorite[]): Favorite[][] =>
  MENU_TITLES.map(([group]) => favorites.filter(({ shortLabel }) => findCommand(group, shortLabel))).filter(
    (list) => list.length > 0,
  );

/** The user's favourite commands at the left edge of the page. */
export function FavoritesBox({ onToolBarSelect }: { onToolBarSelect: (code: string) => void }) {
  const favorites = useAppSelector((state) => state.auth.user.favoriteList);
  const disabled = useDisabledFavorites(favorites);
  const groups = groupFavorites(favorites.filter(({ shortLabel }) => canRun(shortLabel)));
  if (groups.length === 0) return null;
  return (
    <div role="toolbar" aria-label="즐겨찾기" aria-orientation="vertical" className="favorites-box">
      {groups.map((list) => (
        <div key={list[0].shortLabel} className="favorites-group">
          {list.map(({ shortLabel, label }) => {
            const isDisabled = disabled.has(shortLabel);
            return (
              <Tooltip
                key={shortLabel}
                title={isDisabled ? `${label} (비활성화됨)` : label}
                placement="right"
              >
                <button
                  type="button"
                  className="favorite-button"
                  aria-label={label}
                  aria-disabled={isDisabled || undefined}
                  onClick={() => {
                    if (!isDisabled) onToolBarSelect(shortLabel);
                  }}
                >
                  <MenuIcon shortLabel={shortLabel} size={18} />
                </button>
              </Tooltip>
            );
          })}
        </div>
      ))}
    </div>
  );
}
