/*
 * Fetches the menu rows of the user once there is a user id and a loaded API list, and derives the
 * switched-off codes from them. An answer without rows, or an error that looks like a lost
 * session, goes out as an event on the window instead.
 */
import { useEffect, useMemo, useState } from 'react';
import { callApi } from '@/account/client/apiRegistry';
import { useAppSelector } from '@/core/state/store';
import type { Favorite } from '@/core/state/userSlice';
import { logWarn } from '@/core/support/logging';
import { disabledFavorites } from './disabledFavorites';

/**
 * Tested against the error as text, so a match anywhere in it counts.
 */
const SIGNS_OF_A_LOST_SESSION = /401|403|인증|API 목록을 로드할 수 없습니다/;

const announceInvalid = (reason: string, message: string) =>
  window.dispatchEvent(new CustomEvent('session-invalid', { detail: { reason, message } }));

/** The codes of the favourites that the server has switched off for this user; none without a server. */
export function useDisabledFavorites(favorites: Favorite[]): Set<string> {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const hasServer = useAppSelector((state) => state.base.common.apiListLoaded);
  const [menuRows, setMenuRows] = useState<unknown>();

  useEffect(() => {
    if (!userId || !hasServer) return;
    // The cleanup sets this to false, so a late answer for a former user neither changes the state
    // nor raises the event.
    let isWanted = true;
    callApi('selectUserMnu', { usrid: userId }).then(
      (rows) => {
        if (!isWanted) return;
        if (Array.isArray(rows) && rows.length > 0) setMenuRows(rows);
        else announceInvalid('empty-menu-list', '메뉴 목록을 로드할 수 없습니다. 다시 로그인해주세요.');
      },
      (error: unknown) => {
        logWarn('[Favorites] 메뉴 목록을 로드할 수 없습니다.', error);
        if (isWanted && SIGNS_OF_A_LOST_SESSION.test(String(error))) {
          const message = '세션이 만료되었거나 네트워크 연결에 문제가 있습니다. 다시 로그인해주세요.';
          announceInvalid('menu-load-failed', message);
        }
      },
    );
    return () => {
      isWanted = false;
    };
  }, [userId, hasServer]);

  // The set stays the same object until the rows or the favourites change.
  return useMemo(() => disabledFavorites(menuRows, favorites), [menuRows, favorites]);
}
