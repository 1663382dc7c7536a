/*
 * Feeds actions through the user reducer, starting from the initial state, and checks what a
 * sign-in resets and how favourites avoid doubles and move to the front.
 */
import { expect, test } from 'vitest';
import reducer, {
  addFavMdlrmdl,
  addFavorite,
  initialUserState,
  moveFavMdlrmdlToFront,
  setShareGroupsError,
  setUser,
} from './userSlice';

/**
 * Array.reduce hands over state and action in the order a reducer expects, so the actions apply
 * from left to right.
 */
const after = (...actions: Parameters<typeof reducer>[1][]) => actions.reduce(reducer, initialUserState);

test('a new user starts with the usual favourites, unless he has chosen to have none', () => {
  // Null brings the six defaults, whereas an empty list counts as a choice and stays.
  expect(after(setUser({ userId: 'a', favoriteList: null })).favoriteList).toHaveLength(6);
  expect(after(setUser({ userId: 'a', favoriteList: [] })).favoriteList).toEqual([]);
});

test('nothing of the user before remains, his unfinished loading included', () => {
  const state = after(
    setUser({ userId: 'a', email: 'a@example.com', userConfigCn: { x: 1 } }),
    setShareGroupsError('down'),
    setUser({ userId: 'b', shareGroupsLoading: true, loginType: '' }),
  );
  // The empty loginType has fallen back to its default, and the loading flag is off although the
  // payload switched it on.
  expect(state).toEqual({ ...initialUserState, userId: 'b' });
});

test('a favourite is there once', () => {
  // The label differs on purpose: the short label alone decides, and the entry already there keeps
  // its text.
  expect(after(addFavorite({ shortLabel: 'S', label: '저장하기' })).favoriteList).toEqual(
    initialUserState.favoriteList,
  );
});

test.each([
  { opened: 'c', order: ['c', 'a', 'b'] },
  { opened: 'a', order: ['a', 'b', 'c'] },
  { opened: 'gone', order: ['a', 'b', 'c'] },
])('opening favourite model $opened gives the order $order', ({ opened, order }) => {
  const models = ['a', 'b', 'c'].map((mdlrmdlId) => addFavMdlrmdl({ mdlrmdlId }));
  const state = after(...models, moveFavMdlrmdlToFront(opened));
  expect(state.favMdlrmdlCn.map((model) => model.mdlrmdlId)).toEqual(order);
});
