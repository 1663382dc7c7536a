/*
 * Renders a component that always throws inside the boundary and checks what follows: a message
 * with a button, one automatic reload, or another model at the next start. `reload` is a mock,
 * since a real one would end the test page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { activeModel, listModels } from '@/core/state/store';
import { buildModel } from '../../test/buildModel';
import { ErrorBoundary } from './ErrorBoundary';
import { fillWorkspace } from './startup/fillWorkspace';

function Broken({ message }: { message: string }): never {
  throw new Error(message);
}

const showBroken = (message: string, reload = vi.fn()) =>
  render(
    <ErrorBoundary reload={reload}>
      <Broken message={message} />
    </ErrorBoundary>,
  );

beforeEach(() => {
  // The time of the last reload lives here; left over from another case, it would hold back the
  // reload expected next.
  sessionStorage.clear();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

test('a page that fails says why and offers a fresh start', async () => {
  const reload = vi.fn();
  const screen = await showBroken('표를 그릴 수 없습니다.', reload);
  await expect.element(screen.getByText('표를 그릴 수 없습니다.')).toBeVisible();
  // An ordinary error must wait for the click; only a failed load of code reloads by itself.
  expect(reload).not.toHaveBeenCalled();
  await screen.getByRole('button', { name: '새로고침' }).click();
  expect(reload).toHaveBeenCalledOnce();
});

test.each(['Failed to fetch dynamically imported module: a.js', 'Unable to preload CSS for /assets/a.css'])(
  'after an update the page loads again by itself, but not over and over: %s',
  async (message) => {
    const reload = vi.fn();
    await (await showBroken(message, reload)).unmount();
    // This second failure comes well within the five seconds after the first, so the mock's count
    // stays at one and the button is left to the user.
    const screen = await showBroken(message, reload);
    expect(reload).toHaveBeenCalledOnce();
    await expect.element(screen.getByRole('button', { name: '수동으로 새로고침' })).toBeVisible();
  },
);

test.each([
  { open: ['영업', '인사', '재고'], next: '영업' },
  { open: ['인사'], next: '새모델' },
])('of $open, the model on which the page fails waits in the list after the next start', async (given) => {
  const models = given.open.map((key) => buildModel({}, [], { key, modelName: key }));
  // `인사` is active when the page fails. The next fill opens `영업` instead or, with no other model
  // to turn to, a new one, and the list still holds all the models.
  fillWorkspace(models, '인사');
  await showBroken('이 모델을 그릴 수 없습니다.');
  fillWorkspace(models, '인사');
  expect(activeModel().modelName).toBe(given.next);
  expect(listModels()).toEqual(expect.arrayContaining(models));
  // The model may not have been the reason.
  fillWorkspace(models, '인사');
  // The note of the failure counts for one start only.
  expect(activeModel().modelName).toBe('인사');
});
