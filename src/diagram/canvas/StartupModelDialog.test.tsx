/*
 * Checks the greeting in a real browser page with favourites and without a handler for opening
 * models. What the dialog offers depends on the handlers present on the event bus when it renders,
 * so each test arranges those before showing it.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { store } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import { renderInStore } from '../../../test/renderInStore';
import { StartupModelDialog } from './StartupModelDialog';

const show = () => renderInStore(<StartupModelDialog />);

test('the greeting offers favourites in turn, and Enter skips it', async () => {
  const favMdlrmdlCn = ['모델1', '모델2', '모델3'].map((modelNm) => ({ mdlrmdlId: modelNm, modelNm }));
  store.dispatch(setUser({ userId: 'a', favMdlrmdlCn, favProjectCn: [{ projectNm: '프로젝트1' }] }));
  const asked: string[] = [];
  EventBus.on('MODEL-NEW', ({ modelName }) => asked.push(modelName));
  // An empty handler is enough: the dialog only asks whether one exists.
  EventBus.on('MODEL-OPEN', () => {});
  await show();
  // The assertion retries, which also bridges the delay before the dialog opens.
  await expect.element(page.getByRole('button', { name: 'Skip' })).toHaveFocus();
  const slots = page.getByRole('button', { name: /모델\d|프로젝트/ }).elements();
  expect(slots.map((slot) => slot.textContent)).toEqual(['모델1', '프로젝트1', '모델2', '모델3']);
  await userEvent.keyboard('{Enter}');
  expect(asked).toEqual(['새모델']);
});

test('where nobody opens stored models, the greeting offers none', async () => {
  // Takes away the handler registered by the test above.
  EventBus.off('MODEL-OPEN');
  await show();
  await expect.element(page.getByRole('button', { name: '새모델' })).toBeVisible();
  expect(
    page
      .getByRole('button')
      .elements()
      .map((button) => button.textContent),
  ).toEqual(['Skip', '새모델']);
});
