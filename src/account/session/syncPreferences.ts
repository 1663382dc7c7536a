import {
  fetchPreferences,
  type PreferenceColumn,
  type StoredPreferences,
  savePreference,
} from '@/account/client/preferences';
import { store } from '@/core/state/store';
import {
  readFavorites,
  setFavMdlrmdlCn,
  setFavoriteList,
  setUserConfigCn,
  type UserState,
} from '@/core/state/userSlice';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';

const TRY_AGAIN_MS = 30_000;

type Field = 'favoriteList' | 'favMdlrmdlCn' | 'userConfigCn';

const COLUMNS: Record<Field, [column: PreferenceColumn, label: string]> = {
  favoriteList: ['FAV_MNU_CN', '즐겨찾기 메뉴'],
  favMdlrmdlCn: ['FAV_MDLRMDL_CN', '즐겨찾기 모델러모델'],
  userConfigCn: ['USER_CFG_CN', '사용자 설정'],
};
const FIELDS = Object.keys(COLUMNS) as Field[];

/** The value behind a text of the server; `ifDamaged` when it is none. */
function parse(stored: unknown, label: string, ifDamaged?: unknown): unknown {
  if (typeof stored !== 'string' || !stored) return stored;
  try {
    return JSON.parse(stored);
  } catch (error) {
    logError(`${label} 파싱 실패:`, error);
    return ifDamaged;
  }
}

function takeIn({ favMnuCn, favMdlrmdlCn, userCfgCn }: StoredPreferences): void {
  const favorites = parse(favMnuCn, '즐겨찾기 메뉴', []);
  if (Array.isArray(favorites)) store.dispatch(setFavoriteList(readFavorites('favoriteList', favorites)));
  const models = parse(favMdlrmdlCn, '즐겨찾기 모델러모델', []);
  if (Array.isArray(models)) store.dispatch(setFavMdlrmdlCn(readFavorites('favMdlrmdlCn', models)));
  const config = parse(userCfgCn, '사용자 설정');
  if (isRecord(config)) store.dispatch(setUserConfigCn(config));
}

const textOf = (value: unknown): string =>
  typeof value === 'string' ? value : JSON.stringify(value ?? null);

/**
 * Brings the preferences of the signed-in user from the server, and each later change of them there. Until they have
 * come nothing is sent: it would take the place of his own. Gives back how to stop it.
 */
export function syncPreferences(userId: string): () => void {
  let isStopped = false;
  let timer: ReturnType<typeof setTimeout>;
  let unsubscribe = () => {};
  const currentUser = () => store.getState().auth.user;
  let seen: UserState | undefined;
  /** The preferences as the server has them, or is to get them. */
  let known: Record<Field, string>;
  /** What is being saved: of two saves at once the older might arrive last. */
  const saving = new Set<Field>();
  /** What the server doesn't have yet, also after a save that has failed. */
  const waiting = new Map<Field, string>();

  const save = async (field: Field) => {
    if (saving.has(field)) return;
    saving.add(field);
    const [column, label] = COLUMNS[field];
    for (let text = waiting.get(field); text && !isStopped; text = waiting.get(field)) {
      try {
        await savePreference(userId, column, text);
        logInfo(`${label} 저장 성공`);
        if (waiting.get(field) === text) waiting.delete(field);
      } catch (error) {
        logWarn(`${label} 저장 실패:`, error);
        // Something newer is sent at once.
        if (waiting.get(field) !== text) continue;
        clearTimeout(timer);
        if (!isStopped) timer = setTimeout(saveWaiting, TRY_AGAIN_MS);
        break;
      }
    }
    saving.delete(field);
  };
  const saveWaiting = () => {
    for (const field of waiting.keys()) void save(field);
  };

  const sendChanges = () => {
    const user = currentUser();
    // A sign-out empties the user before this stops.
    if (user === seen || user.userId !== userId) return;
    for (const field of FIELDS) {
      const value = user[field];
      if (value === seen?.[field]) continue;
      const text = JSON.stringify(value);
      // Only a list that the user has emptied himself: one that could not be read is empty from the start.
      const isUnread = !seen && Array.isArray(value) && value.length === 0;
      if (text === known[field] || isUnread) continue;
      known[field] = text;
      waiting.set(field, text);
    }
    seen = user;
    saveWaiting();
  };

  const load = async () => {
    try {
      const stored = await fetchPreferences(userId);
      if (isStopped) return;
      takeIn(stored);
      known = {
        favoriteList: textOf(stored.favMnuCn),
        favMdlrmdlCn: textOf(stored.favMdlrmdlCn),
        userConfigCn: textOf(stored.userCfgCn ?? {}),
      };
      sendChanges();
      unsubscribe = store.subscribe(sendChanges);
    } catch (error) {
      logWarn('사용자 정보 로드 실패:', error);
      if (!isStopped) timer = setTimeout(load, TRY_AGAIN_MS);
    }
  };
  void load();

  return () => {
    isStopped = true;
    clearTimeout(timer);
    unsubscribe();
  };
}
