import type { Favorite } from '@/core/state/userSlice';

const isSwitchedOff = (options: unknown): boolean => {
  try {
    return JSON.parse(String(options))?.disabled === 'Y';
  } catch {
    return false;
  }
};

/** The codes of the favourites that are switched off in the server's rows of menus, found by their label. */
export function disabledFavorites(menuRows: unknown, favorites: Favorite[]): Set<string> {
  const rows: ({ mnuNm?: unknown; mnuOptCn?: unknown } | null)[] = Array.isArray(menuRows) ? menuRows : [];
  const codes = rows
    .filter((row) => isSwitchedOff(row?.mnuOptCn))
    .flatMap((row) => favorites.find(({ label }) => label === row?.mnuNm)?.shortLabel ?? []);
  return new Set(codes);
}
