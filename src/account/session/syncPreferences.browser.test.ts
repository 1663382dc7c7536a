import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchApiList } from '@/account/client/apiRegistry';
import { loadApiList } from '@/core/state/loadApiList';
import { store } from '@/core/state/store';
import {
  addFavMdlrmdl,
  initialUserState,
  removeFavorite,
  setFavoriteList,
  setUser,
  setUserConfigCn,
} from '@/core/state/userSlice';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { signInWithId } from './signIn';
import { syncPreferences } from './syncPreferences';

const LOAD = '/zentic/home/operations/selectMdlrmdlUser';
const SAVE = '/zentic/home/operations/saveMdlrmdlUserInfo';

let backend: StandInBackend;
/**
 * Does nothing at first, since `begin` calls it before there is a sync to end.
 */
let stop = () => {};

const user = () => store.getState().auth.user;
const sent = () =>
  backend.requests.filter(({ path }) => path === SAVE).map(({ fields }) => fields.updatedRows[0]);
/**
 * For checks that nothing more is sent: a poll would pass at once, before a late request could
 * spoil it.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 50));

function begin() {
  // Two syncs at once would both watch the store and could send the same change twice.
  stop();
  store.dispatch(setUser({ userId: 'user1' }));
  stop = syncPreferences('user1');
}

beforeEach(async () => {
  backend = standInBackend();
  await signInWithId('user1', 'user1');
  await store.dispatch(loadApiList(fetchApiList));
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

test('preferences come back on another machine; only what changes is sent', async () => {
  begin();
  // Without a stored list the known text is 'null'. The default favourites differ from it and are
  // sent, whereas an empty list isn't sent right after a load.
  await expect
    .poll(sent)
    .toEqual([{ usrid: 'user1', FAV_MNU_CN: JSON.stringify(initialUserState.favoriteList) }]);
  store.dispatch(removeFavorite('N'));
  store.dispatch(addFavMdlrmdl({ mdlrmdlId: 'MDL1', modelNm: '영업' }));
  store.dispatch(setUserConfigCn({ avatarPath: 'a.png' }));
  await expect.poll(sent).toHaveLength(4);

  begin();
  await expect.poll(() => user().favoriteList.map(({ shortLabel }) => shortLabel)).not.toContain('N');
  expect(user()).toMatchObject({
    favMdlrmdlCn: [{ mdlrmdlId: 'MDL1', modelNm: '영업' }],
    userConfigCn: { avatarPath: 'a.png' },
  });
  // The last favourite stays away as well.
  store.dispatch(setFavoriteList([]));
  // After the load an empty list counts as the user's own wish, so '[]' is saved as the fifth
  // request.
  await expect.poll(sent).toHaveLength(5);
  begin();
  await settle();
  expect(user().favoriteList).toEqual([]);
  // Whoever signs out leaves his preferences as they were.
  store.dispatch(setUser({ ...initialUserState }));
  await settle();
  expect(sent()).toHaveLength(5);
});

test('as long as the preferences could not be read, the defaults do not take their place', async () => {
  begin();
  await expect.poll(sent).toHaveLength(1);
  store.dispatch(setFavoriteList([{ shortLabel: 'CO', label: '클라우드 열기' }]));
  await expect.poll(sent).toHaveLength(2);

  backend.disturb(LOAD, { status: 500 });
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  begin();
  // One waiting timer shows that the load has failed and is to be tried again.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  // Changed before any load has succeeded: nobody listens to the store yet, so the count stays at
  // 2, and the retry puts the stored 'CO' in place of the defaults.
  store.dispatch(removeFavorite('N'));
  expect(sent()).toHaveLength(2);
  await vi.runOnlyPendingTimersAsync();
  vi.useRealTimers();
  await expect.poll(() => user().favoriteList.map(({ shortLabel }) => shortLabel)).toEqual(['CO']);
  expect(sent()).toHaveLength(2);
});

test('of quick changes the last one wins, also when the server is slow', async () => {
  begin();
  await expect.poll(sent).toHaveLength(1);
  backend.disturb(SAVE, { delayMs: 300 });
  // Three changes make two requests: the list without 'N' goes out, those without 'O' and 'S' only
  // replace each other in waiting, and the last follows once the slow answer is there. With the
  // first request that is 1 + 2 = 3.
  for (const code of ['N', 'O', 'S']) store.dispatch(removeFavorite(code));
  await expect.poll(sent).toHaveLength(3);
  await settle();
  begin();
  await expect.poll(() => user().favoriteList.map(({ shortLabel }) => shortLabel)).toEqual(['E', 'IR', 'NR']);
});

// Both ways end in `saveWaiting`, which sends every waiting field, also those that the latest
// change hasn't touched.
test.each([
  ['after a while', () => vi.runOnlyPendingTimersAsync()],
  ['with the next change', () => store.dispatch(setUserConfigCn({ avatarPath: 'a.png' }))],
])('what could not be saved is sent again %s, unless something newer was', async (_, goOn) => {
  begin();
  await expect.poll(sent).toHaveLength(1);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (let i = 0; i < 3; i++) backend.disturb(SAVE, { status: 500 });
  store.dispatch(removeFavorite('N'));
  store.dispatch(removeFavorite('O'));
  store.dispatch(addFavMdlrmdl({ mdlrmdlId: 'MDL1', modelNm: '영업' }));
  // One request from the start and three refused ones: the list without 'N', the models, and the
  // list without 'N' and 'O', which is newer and so goes out without a pause. One timer serves
  // both fields, as each failure that sets it clears the one before.
  await vi.waitFor(() => expect([sent().length, vi.getTimerCount()]).toEqual([4, 1]));
  // The last answer is still on its way.
  await new Promise((resolve) => requestIdleCallback(resolve));
  await goOn();
  vi.useRealTimers();
  await settle();
  begin();
  await expect
    .poll(() => user().favoriteList.map(({ shortLabel }) => shortLabel))
    .toEqual(['S', 'E', 'IR', 'NR']);
  expect(user().favMdlrmdlCn).toEqual([{ mdlrmdlId: 'MDL1', modelNm: '영업' }]);
});
