/*
 * Checks in a real browser that the end of a picture doesn't clear a selection made in the
 * meantime.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { canvasState } from '@/diagram/view/canvasState';
import { buildModel } from '../../../test/buildModel';
import { showDiagram } from '../../../test/showDiagram';

test('what is selected while the picture of a selection is taken stays selected', async () => {
  const told = vi.fn();
  EventBus.on('SHOW-MSG', told);
  await showDiagram(buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }));
  canvasState.set({ selectedNodes: new Set(['고객']) });
  store.dispatch(commonActions.setSelectionMode('copy'));
  await page.getByRole('button', { name: '이미지', exact: true }).click();
  // A new Set replaces the one the picture was begun with, and turnSelectionIntoPicture compares
  // the two by identity before it clears anything.
  canvasState.set({ selectedNodes: new Set(['주문']) });
  // Waits for the message first, since a check right after the click could pass before the picture
  // is finished.
  await expect.poll(() => told.mock.calls.length).toBe(1);
  expect([...canvasState.get().selectedNodes]).toEqual(['주문']);
  EventBus.off('SHOW-MSG', told);
});
