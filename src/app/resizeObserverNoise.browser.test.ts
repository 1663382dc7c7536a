/*
 * Checks the order of listeners on a real window.
 */
import { expect, test, vi } from 'vitest';
import { silenceResizeObserver } from './resizeObserverNoise';

test("the browser's complaints about resize notices reach nobody, real errors do", () => {
  // Has to come before `later` is added: capturing listeners on one target run in the order of
  // their registration, and only an earlier one can stop the event.
  silenceResizeObserver();
  const later = vi.fn((event: Event) => event.stopImmediatePropagation());
  window.addEventListener('error', later, true);
  const fail = (message: string) =>
    window.dispatchEvent(new ErrorEvent('error', { message, cancelable: true }));
  fail('ResizeObserver loop completed with undelivered notifications.');
  expect(later).not.toHaveBeenCalled();
  fail('고객을 찾을 수 없습니다.');
  expect(later).toHaveBeenCalledOnce();
  window.removeEventListener('error', later, true);
});
