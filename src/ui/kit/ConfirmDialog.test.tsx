/*
 * Checks that the three buttons of `ConfirmDialog` each call just their own handler, and that the
 * question stays open afterwards.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ConfirmDialog } from './ConfirmDialog';

test('each button of a question reports alone and closes nothing', async () => {
  // One spy takes all the calls, so a button that set off two handlers would add an entry to the
  // list.
  const told = vi.fn();
  await render(
    <ConfirmDialog
      isOpen
      ariaHideApp={false}
      title="일괄 변경 확인"
      message="모두 바꿀까요?"
      onCancel={() => told('cancel')}
      onConfirm={() => told('confirm')}
      extraButton={{ text: '이것만 변경', onClick: () => told('extra') }}
    />,
  );
  for (const name of ['Cancel', '이것만 변경', 'Confirm']) await page.getByRole('button', { name }).click();
  expect(told.mock.calls.flat()).toEqual(['cancel', 'extra', 'confirm']);
  await expect.element(page.getByText('모두 바꿀까요?')).toBeVisible();
});
