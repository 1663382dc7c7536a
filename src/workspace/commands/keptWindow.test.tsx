/*
 * Tests windows made by `keptWindow` in a real browser page: what happens when stored records
 * can't be read, and that a window has its records when it shows its dialog.
 */
import { createElement } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { keepers, store } from '@/core/state/store';
import { standardDB } from '@/core/storage/keyValueStore';
import { buildModel } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import { keptWindow } from './keptWindow';
import { findCommand } from './menus';

test('a window whose records cannot be read says so, and opens with them the next time', async () => {
  const messages = hearMessages();
  const keeper = keepers.get('namingRuleWorkflow');
  if (!keeper) throw new Error('Nobody keeps the naming rules');
  // Only the first start fails; later calls reach the real one, so the second opening can succeed.
  vi.spyOn(keeper, 'start').mockResolvedValueOnce(false);
  const Window = keptWindow(['namingRuleWorkflow'], async () => ({
    default: ({ isOpen }) => createElement('p', {}, isOpen ? '명명규칙' : ''),
  }));
  const onClose = vi.fn();
  const screen = await renderInStore(<Window isOpen calls={1} onClose={onClose} />);
  await expect.poll(() => messages).toEqual([expect.stringContaining('지워진 것은 아니니')]);
  expect(onClose).toHaveBeenCalledOnce();
  expect(page.getByText('명명규칙').query()).toBeNull();
  // `isOpen` stays true, so it is the change of `calls` from 1 to 2 that runs the effect again and
  // makes another try.
  await screen.rerender(<Window isOpen calls={2} onClose={onClose} />);
  await expect.element(page.getByText('명명규칙')).toBeVisible();
});

test('the search for core entities knows the relationships that were suggested before a restart', async () => {
  store.dispatch(commonActions.setModelInfo({ ...buildModel({ 고객: ['#번호'] }), key: 'a' }));
  const suggested = { suggestions: [], timestamp: '2024-01-05T00:00:00.000Z' };
  // Stored under the key of the active model, a, and before the window is rendered, so that
  // opening it has something to read.
  await standardDB.store('relationshipInference').set('a', JSON.stringify(suggested));
  const Window = findCommand('CEA')?.window;
  await renderInStore(Window && <Window isOpen onClose={() => {}} />);
  await expect.element(page.getByText('추정 결과 있음')).toBeVisible();
});
