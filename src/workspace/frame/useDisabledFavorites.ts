import { useEffect, useMemo, useState } from 'react';
import { callApi } from '@/account/client/apiRegistry';
import { useAppSelector } from '@/core/state/store';
import type { Favorite } from '@/core/state/userSlice';
import { logWarn } from '@/core/support/logging';
import { disabledFavorites } from './disabledFavorites';

/** The codes of the favourites that the server has switched off for this user; none without a server. */
export function useDisabledFavorites(favorites: Favorite[]): Set<string> {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const hasServer = useAppSelector((state) => state.base.common.apiListLoaded);
  const [menuRows, setMenuRows] = useState<unknown>();

  useEffect(() => {
    if (!userId || !hasServer) return;
    let isWanted = true;
    callApi('selectUserMnu', { usrid: userId }).then(
      (rows) => isWanted && setMenuRows(rows),
      (error: unknown) => logWarn('[Favorites] 메뉴 목록을 로드할 수 없습니다.', error),
    );
    return () => {
      isWanted = false;
    };
  }, [userId, hasServer]);

  return useMemo(() => disabledFavorites(menuRows, favorites), [menuRows, favorites]);
}
