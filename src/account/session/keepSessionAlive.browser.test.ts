import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '@/core/state/store';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { keepSessionAlive } from './keepSessionAlive';
import { signInWithId } from './signIn';

const PATH = '/zentic/home/pellam/api/keep-session';
const MINUTE = 60_000;

let backend: StandInBackend;
let stop = () => {};

const calls = () => backend.requests.filter(({ path }) => path === PATH).length;
const isSignedIn = () => store.getState().auth.session.signedIn;
/** Lets time pass, and the answers that it brings arrive. */
const pass = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms);
  await vi.advanceTimersByTimeAsync(0);
};

beforeEach(async () => {
  backend = standInBackend();
  await signInWithId('user1', 'user1');
  vi.useFakeTimers();
});
afterEach(() => {
  stop();
  vi.useRealTimers();
});

const silence = { isCut: true };
const fault = { status: 500 };
const fine = {};

// A 401 or 403 ends the session at once. Otherwise it takes a silent call that brings the failures
// in a row to three: one good answer between silences starts the count again.
test.each([
  { answers: [{ status: 401 }], isLost: true },
  { answers: [{ status: 403 }], isLost: true },
  { answers: [fault, fault, fault], isLost: false },
  { answers: [silence, silence, silence], isLost: true },
  { answers: [fault, fault, silence], isLost: true },
  { answers: [silence, fine, silence, silence], isLost: false },
])('after the answers $answers the session is lost: $isLost', async ({ answers, isLost }) => {
  for (const answer of answers) backend.disturb(PATH, answer);
  stop = keepSessionAlive();
  await pass(1000);
  // Calls come at 1 s, then every five minutes, so each step uses up one queued answer.
  for (const _ of answers.slice(1)) await pass(5 * MINUTE);
  expect(calls()).toBe(answers.length);
  vi.useRealTimers();
  if (isLost) await expect.poll(isSignedIn).toBe(false);
  else expect(isSignedIn()).toBe(true);
});

test('who has no network goes on working', async () => {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  for (let i = 0; i < 4; i++) backend.disturb(PATH, silence);
  stop = keepSessionAlive();
  // Calls fall at 0:01, 5:01, 10:01 and 15:01, which makes four.
  await pass(16 * MINUTE);
  onLine.mockRestore();
  expect(calls()).toBe(4);
  vi.useRealTimers();
  await new Promise((resolve) => setTimeout(resolve));
  expect(isSignedIn()).toBe(true);
});

test('asks when there is reason to, and not while there is no network', async () => {
  stop = keepSessionAlive();
  await pass(1000);
  expect(calls()).toBe(1);

  window.dispatchEvent(new Event('offline'));
  await pass(6 * MINUTE);
  expect(calls()).toBe(1);
  // The last success is six minutes old, over the five-minute limit, so this asks; the next such
  // event finds a fresh one and doesn't.
  document.dispatchEvent(new Event('visibilitychange'));
  await pass(0);
  expect(calls()).toBe(2);
  document.dispatchEvent(new Event('visibilitychange'));
  window.dispatchEvent(new Event('online'));
  await pass(0);
  expect(calls()).toBe(3);

  window.dispatchEvent(new Event('offline'));
  // Offline has stopped the interval, so the one call comes from the idle timer that this key
  // starts.
  window.dispatchEvent(new Event('keydown'));
  await pass(20 * MINUTE);
  expect(calls()).toBe(4);
  stop();
  window.dispatchEvent(new Event('online'));
  await pass(20 * MINUTE);
  expect(calls()).toBe(4);
});
