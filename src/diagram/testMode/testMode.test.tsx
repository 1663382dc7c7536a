/*
 * Runs the panel in a browser against the real store: opening it must empty the model in a way
 * undo can reverse, and the fourth scenario must play through to its end.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EventBus } from '@/core/bus/EventBus';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { buildModel } from '../../../test/buildModel';
import { TestScenarioPanel } from './TestScenarioPanel';

test('a scenario plays on an empty model, and what was there can be brought back', async () => {
  store.dispatch(commonActions.setModelInfo(buildModel({ 고객: [] }, [], { key: 'played' })));
  await render(<TestScenarioPanel />);
  EventBus.emit('SHOW-TEST-MODE');
  expect(activeModel().nodes).toEqual([]);
  undo();
  expect(activeModel().nodes).toHaveLength(1);
  await new Promise((resolve) => setTimeout(resolve, 150));

  // Choosing empties the model again, so the entity that undo brought back is gone before the
  // first step.
  await page.getByRole('button', { name: '시나리오 4' }).click();
  const next = page.getByRole('button', { name: 'Next' });
  // Six steps for three entities and their attributes, two for lines and one for the removal make
  // nine.
  for (let step = 0; step < 9; step++) await next.click();
  await expect.element(next).toBeDisabled();
  // Ids are random in each build, so the lines are compared by the names of their ends.
  const names = new Map(activeModel().nodes.map((node) => [node.id, node.data.entityName]));
  expect(activeModel().edges.map((line) => [names.get(line.source), names.get(line.target)])).toEqual([
    ['고객연락처', '고객연락처변경이력'],
  ]);
  expect(activeModel().edges[0].data?.isIdenRel).toBe(false);
});
