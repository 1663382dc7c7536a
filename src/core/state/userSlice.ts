import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';

/** A command on the favourites bar. */
export interface Favorite {
  shortLabel: string;
  label: string;
}

export interface FavoriteModel {
  mdlrmdlId: string;
  modelNm?: string;
  [otherKey: string]: unknown;
}

export interface FavoriteProject {
  projectNm: string;
  [otherKey: string]: unknown;
}

/** A group of people who share models, as the server lists it. */
export interface ShareGroup {
  mdlrmdlShrgrpId: string;
  shrgrpNm: string;
  shrgrpScd: string;
  shrgrpTcd: string;
  mgtUsrid: string;
  joinCd: string;
  /** Begins with the date in eight digits. */
  frstRegDtChar?: string;
  shrgrpDscr?: string;
}

/** The signed-in user with the preferences that follow him. */
export interface UserState {
  loginId: string;
  name: string;
  email: string;
  /** Empty while nobody is signed in. */
  userId: string;
  authority: string[];
  avatar: string;
  loginType: string;
  userConfigCn: Record<string, unknown>;
  favoriteList: Favorite[];
  favMdlrmdlCn: FavoriteModel[];
  favProjectCn: FavoriteProject[];
  shareGroups: ShareGroup[];
  shareGroupsLoading: boolean;
  shareGroupsError: unknown;
}

export const initialUserState: UserState = {
  loginId: '',
  name: '',
  email: '',
  userId: '',
  authority: [],
  avatar: '',
  loginType: 'id',
  userConfigCn: {},
  favoriteList: [
    { shortLabel: 'N', label: '신규' },
    { shortLabel: 'O', label: '열기' },
    { shortLabel: 'S', label: '저장' },
    { shortLabel: 'E', label: '엔터티 추가' },
    { shortLabel: 'IR', label: '식별 관계선 선택' },
    { shortLabel: 'NR', label: '비식별 관계선 선택' },
  ],
  favMdlrmdlCn: [],
  favProjectCn: [],
  shareGroups: [],
  shareGroupsLoading: false,
  shareGroupsError: null,
};

/** For each list of favourites, the fields that hold the id and the name of an entry. */
const FAVORITES = {
  favoriteList: ['shortLabel', 'label'],
  favMdlrmdlCn: ['mdlrmdlId', 'modelNm'],
  favProjectCn: ['projectNm', 'projectNm'],
} as const;

/**
 * A list of favourites as the server or this machine has kept it. Where only a name can't be read, the favourite stays,
 * with all that is unknown here: the list is written back.
 */
export function readFavorites<List extends keyof typeof FAVORITES>(
  list: List,
  stored: unknown[],
): UserState[List] {
  const [id, name] = FAVORITES[list];
  const favorites = stored.flatMap((entry) =>
    isRecord(entry) && textOrNumber(entry[id])
      ? { ...entry, [name]: textOrNumber(entry[name]), [id]: textOrNumber(entry[id]) }
      : [],
  );
  // Their id and name are texts now, and nothing else is relied on.
  return favorites as unknown as UserState[List];
}

/** The stored record of a user: his lists hold only what can be shown. */
export const withReadFavorites = (user: UserState): UserState => ({
  ...user,
  favoriteList: readFavorites('favoriteList', user.favoriteList),
  favMdlrmdlCn: readFavorites('favMdlrmdlCn', user.favMdlrmdlCn),
  favProjectCn: readFavorites('favProjectCn', user.favProjectCn),
});

/** What a sign-in or the server tells of a user; lists it doesn't know may be null. */
export type UserPayload = { [Key in keyof UserState]?: UserState[Key] | null } & Record<string, unknown>;

/** `list` with the entry that `isWanted` first, or the same list when nothing moves. */
function toFront<T>(list: T[], isWanted: (entry: T) => boolean): T[] {
  const index = list.findIndex(isWanted);
  return index > 0 ? [list[index], ...list.slice(0, index), ...list.slice(index + 1)] : list;
}

const userSlice = createSlice({
  name: 'auth/user',
  initialState: initialUserState,
  reducers: {
    setUser: (_, { payload }: PayloadAction<UserPayload>): UserState => ({
      ...initialUserState,
      ...(payload as Partial<UserState>),
      loginType: payload.loginType || initialUserState.loginType,
      favoriteList: payload.favoriteList ?? initialUserState.favoriteList,
      favMdlrmdlCn: payload.favMdlrmdlCn ?? initialUserState.favMdlrmdlCn,
      favProjectCn: payload.favProjectCn ?? initialUserState.favProjectCn,
      userConfigCn: payload.userConfigCn ?? initialUserState.userConfigCn,
      shareGroups: payload.shareGroups ?? initialUserState.shareGroups,
      shareGroupsLoading: false,
      shareGroupsError: null,
    }),
    /** The user has changed his name or his mail address. */
    renameUser(state, { payload }: PayloadAction<Pick<UserState, 'name' | 'email'>>) {
      Object.assign(state, payload);
    },
    setUserConfigCn(state, { payload }: PayloadAction<Record<string, unknown>>) {
      state.userConfigCn = { ...state.userConfigCn, ...payload };
    },

    setFavoriteList(state, { payload }: PayloadAction<Favorite[]>) {
      state.favoriteList = [...payload];
    },
    addFavorite(state, { payload }: PayloadAction<Favorite>) {
      if (state.favoriteList.some((entry) => entry.shortLabel === payload.shortLabel)) return;
      state.favoriteList.push(payload);
    },
    removeFavorite(state, { payload }: PayloadAction<string>) {
      state.favoriteList = state.favoriteList.filter((entry) => entry.shortLabel !== payload);
    },

    setFavMdlrmdlCn(state, { payload }: PayloadAction<FavoriteModel[]>) {
      state.favMdlrmdlCn = payload;
    },
    addFavMdlrmdl(state, { payload }: PayloadAction<FavoriteModel>) {
      if (state.favMdlrmdlCn.some((entry) => entry.mdlrmdlId === payload.mdlrmdlId)) return;
      state.favMdlrmdlCn.push(payload);
    },
    moveFavMdlrmdlToFront(state, { payload }: PayloadAction<string>) {
      state.favMdlrmdlCn = toFront(state.favMdlrmdlCn, (entry) => entry.mdlrmdlId === payload);
    },
    removeFavMdlrmdl(state, { payload }: PayloadAction<string>) {
      state.favMdlrmdlCn = state.favMdlrmdlCn.filter((entry) => entry && entry.mdlrmdlId !== payload);
    },

    addFavProject(state, { payload }: PayloadAction<FavoriteProject>) {
      if (state.favProjectCn.some((entry) => entry.projectNm === payload.projectNm)) return;
      state.favProjectCn.push(payload);
    },
    moveFavProjectToFront(state, { payload }: PayloadAction<string>) {
      state.favProjectCn = toFront(state.favProjectCn, (entry) => entry.projectNm === payload);
    },
    removeFavProject(state, { payload }: PayloadAction<string>) {
      state.favProjectCn = state.favProjectCn.filter((entry) => entry && entry.projectNm !== payload);
    },

    setShareGroups(state, { payload }: PayloadAction<ShareGroup[] | null>) {
      state.shareGroups = payload ?? [];
      state.shareGroupsLoading = false;
      state.shareGroupsError = null;
    },
    setShareGroupsLoading(state, { payload }: PayloadAction<boolean>) {
      state.shareGroupsLoading = payload;
    },
    setShareGroupsError(state, { payload }: PayloadAction<unknown>) {
      state.shareGroupsError = payload;
      state.shareGroupsLoading = false;
    },
  },
});

export const {
  setUser,
  renameUser,
  setUserConfigCn,
  setFavoriteList,
  addFavorite,
  removeFavorite,
  setFavMdlrmdlCn,
  addFavMdlrmdl,
  moveFavMdlrmdlToFront,
  removeFavMdlrmdl,
  addFavProject,
  moveFavProjectToFront,
  removeFavProject,
  setShareGroups,
  setShareGroupsLoading,
  setShareGroupsError,
} = userSlice.actions;
export default userSlice.reducer;
