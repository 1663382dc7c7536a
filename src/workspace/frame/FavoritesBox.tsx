/*
 * Draws the stored favourites as icon buttons in a vertical strip. The list comes from the store,
 * is matched by code against the runnable commands of each menu, and a press hands the code to
 * `onToolBarSelect`; nothing is run here.
 */
import { useAppSelector } from '@/core/state/store';
import { Tooltip } from '@/ui/kit';
import { canRun, commandsOf, MENUS } from '@/workspace/commands/menus';
import { useDisabledFavorites } from './useDisabledFavorites';

/** The user's favourite commands at the left edge of the page, in the groups and the order of the menus. */
export function FavoritesBox({ onToolBarSelect }: { onToolBarSelect: (code: string) => void }) {
  const favorites = useAppSelector((state) => state.auth.user.favoriteList);
  const disabled = useDisabledFavorites(favorites);
  const groups = MENUS.map((menu) => {
    const commands = commandsOf(menu).filter(canRun);
    // Each group keeps the user's order, and the labels he knows.
    return favorites.flatMap(({ shortLabel: code, label }) => {
      // A favourite whose code is not among this menu's runnable commands adds nothing to the
      // group, and an empty stored label gives way to the command's own.
      const command = commands.find((other) => other.code === code);
      return command ? { code, label: label || command.label, icon: command.icon } : [];
    });
  }).filter((list) => list.length > 0);
  // Comes after the hooks, which must run in the same order on each render.
  if (groups.length === 0) return null;
  return (
    <div role="toolbar" aria-label="즐겨찾기" aria-orientation="vertical" className="favorites-box">
      {groups.map((list) => (
        <div key={list[0].code} className="favorites-group">
          {list.map(({ code, label, icon: Icon }) => {
            const isDisabled = disabled.has(code);
            return (
              <Tooltip key={code} title={isDisabled ? `${label} (비활성화됨)` : label} placement="right">
                <button
                  type="button"
                  className="favorite-button"
                  data-leaves-keys
                  aria-label={label}
                  aria-disabled={isDisabled || undefined}
                  onClick={() => {
                    // `aria-disabled` does not stop clicks as `disabled` would, so the press is
                    // held back here.
                    if (!isDisabled) onToolBarSelect(code);
                  }}
                >
                  <Icon size={18} strokeWidth={1.75} aria-hidden />
                </button>
              </Tooltip>
            );
          })}
        </div>
      ))}
    </div>
  );
}
