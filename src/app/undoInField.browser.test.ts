/*
 * Types into two fields with real key presses, then undoes and redoes further than the focused
 * field has steps for.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keepUndoInField } from './undoInField';

test('one Ctrl+Z or Ctrl+Y too many leaves the field alone that was typed in before', async () => {
  keepUndoInField();
  const [description, search] = [document.createElement('textarea'), document.createElement('input')];
  document.body.append(description, search);
  await userEvent.click(description);
  await userEvent.keyboard('customer');
  await userEvent.click(search);
  // The first "z" takes back "order"; the second would go on to "customer".
  await userEvent.keyboard('order{Control>}zz{/Control}');
  expect([description.value, search.value]).toEqual(['customer', '']);
  expect(document.activeElement).toBe(search);

  await userEvent.click(description);
  // The redo comes first and would bring "order" back in the other field; the undo then empties
  // this one.
  await userEvent.keyboard('{Control>}yz{/Control}');
  expect([description.value, search.value]).toEqual(['', '']);
  expect(document.activeElement).toBe(description);
});
