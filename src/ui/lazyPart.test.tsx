/*
 * Runs `lazyPart` in a browser with a loader and a `fetch` that both fail until `isOnline` is set,
 * then checks the message and the late drawing.
 */
import { Suspense } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { EventBus } from '@/core/bus/EventBus';
import { lazyPart } from './lazyPart';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a window that is opened without a network says so, and comes once there is one', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  let isOnline = false;
  vi.spyOn(window, 'fetch').mockImplementation(async () => {
    if (!isOnline) throw new TypeError('Failed to fetch');
    return new Response();
  });
  const told = vi.fn();
  EventBus.on('SHOW-MSG', told);
  const Part = lazyPart(async () => {
    if (!isOnline) throw new TypeError('Failed to fetch dynamically imported module');
    return { default: () => <p>표준사전</p> };
  });
  const page = await render(
    <Suspense fallback="...">
      <Part />
    </Suspense>,
  );
  await expect.poll(() => told.mock.calls.length).toBe(1);
  // Moving the clock before the wait has set its timer would leave that timer pending.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(0));
  isOnline = true;
  // Covers one whole pause of 3000 ms; as `isOnline` is already true, the next look succeeds and
  // the loader runs again.
  await vi.advanceTimersByTimeAsync(3000);
  vi.useRealTimers();
  await expect.element(page.getByText('표준사전')).toBeVisible();
  EventBus.off('SHOW-MSG', told);
});
