/*
 * Runs EntityList on 300 entities in a 300 px high box and scrolls away from the row whose name
 * field is open.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { buildModel } from '../../../../test/buildModel';
import { renderInStore } from '../../../../test/renderInStore';
import { EntityList } from './EntityList';

test('a name that is being typed outlasts scrolling through a long list', async () => {
  const names = Array.from({ length: 300 }, (_, i) => `고객${100 + i}`);
  store.dispatch(commonActions.resetState());
  store.dispatch(commonActions.setModelInfo(buildModel(Object.fromEntries(names.map((name) => [name, []])))));
  await renderInStore(
    <div style={{ height: 300 }}>
      <EntityList />
    </div>,
  );
  await page.getByRole('button', { name: '고객102' }).dblClick();
  await userEvent.fill(page.getByRole('textbox'), '회원');
  const field = await page.getByRole('textbox').findElement();
  // Rows are 32 px high: at 400 the first in sight is index 12, and 8 spare rows reach back to
  // index 4. Row 2 is then only kept by the range extractor.
  for (const [top, name] of [
    [400, '고객115'],
    [6000, '고객290'],
  ] as const) {
    field.closest('.overflow-y-auto')?.scrollTo({ top });
    await expect.element(page.getByRole('button', { name })).toBeInTheDocument();
  }
  // Enter goes to whatever has the focus, so the field must have kept that too.
  await userEvent.keyboard('{Enter}');
  expect(activeModel().nodes[2].data.entityName).toBe('회원');
});
