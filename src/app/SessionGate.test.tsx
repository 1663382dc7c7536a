/*
 * Renders the gate over the real store and the real browser storage, with only `fetch` replaced,
 * so the status codes given to a test decide what the session check concludes. The tests then look
 * in up to three places: the screen, the stored record and the auth state in the store.
 */
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { sessionSignIn } from '@/core/state/sessionSlice';
import { persistor, store } from '@/core/state/store';
import { tarloweDB } from '@/core/storage/keyValueStore';
import { SessionGate } from './SessionGate';

/**
 * By this record the tests see whether the stored state was purged: a 500 leaves it in place, a
 * 401 removes it.
 */
const KEPT = ['persist:tarlowe', '{"auth":"{}"}'] as const;
const records = tarloweDB.store('ui-state');

async function open(...statuses: number[]) {
  // Requests take the statuses in turn, so `open(500, 200)` fails the first check and lets the
  // retry through.
  vi.stubGlobal('fetch', async () => new Response('', { status: statuses.shift() }));
  await records.set(...KEPT);
  store.dispatch(sessionSignIn('mark'));
  return render(
    <Provider store={store}>
      <MemoryRouter>
        <SessionGate>작업 화면</SessionGate>
      </MemoryRouter>
    </Provider>,
  );
}

afterEach(() => vi.unstubAllGlobals());

test('a server that fails costs nothing: the user tries again', async () => {
  const screen = await open(500, 200);
  await expect.element(screen.getByText('세션 확인 실패 (상태 코드: 500)')).toBeVisible();
  expect(await records.get(KEPT[0])).toBe(KEPT[1]);
  await screen.getByRole('button', { name: '재시도' }).click();
  await expect.element(screen.getByText('작업 화면')).toBeVisible();
});

test('an expired session shows nothing of the user until he signs in', async () => {
  const screen = await open(401);
  await expect.poll(() => records.get(KEPT[0])).toBeUndefined();
  expect(store.getState().auth.session.signedIn).toBe(false);
  expect(screen.getByText('작업 화면').query()).toBeNull();
  // The expired gate watches `signedIn` and opens as soon as it turns true, without asking the
  // server again.
  store.dispatch(sessionSignIn('mark'));
  await expect.element(screen.getByText('작업 화면')).toBeVisible();
});

test('a user kept from the last time does not come back when the server has refused him first', async () => {
  const kept = { auth: JSON.stringify({ session: { signedIn: true }, user: { userId: 'kim' } }) };
  await records.set(KEPT[0], JSON.stringify(kept));
  vi.stubGlobal('fetch', async () => new Response('', { status: 401 }));
  // Not awaited until the gate is on the screen, so the refusal can come before the stored user
  // has been read. Signing out without waiting for that read would let `kim` come back afterwards.
  const restored = persistor.start();
  const screen = await render(
    <Provider store={store}>
      <MemoryRouter>
        <SessionGate>작업 화면</SessionGate>
      </MemoryRouter>
    </Provider>,
  );
  await restored;
  await expect.poll(() => records.get(KEPT[0])).toBeUndefined();
  expect(store.getState().auth.session.signedIn).toBe(false);
  expect(store.getState().auth.user.userId).toBe('');
  expect(screen.getByText('작업 화면').query()).toBeNull();
});
