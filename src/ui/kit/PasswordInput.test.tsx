/*
 * Checks in a browser that the button beside a password switches the field's type both ways and
 * reports each switch.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PasswordInput } from './PasswordInput';

test('the mark of a password field shows the text and hides it again', async () => {
  const onVisibleChange = vi.fn();
  await render(<PasswordInput aria-label="암호" value="1234" onVisibleChange={onVisibleChange} />);
  // The button's own label does not contain this text, so the locator keeps finding the field
  // alone.
  const field = page.getByLabelText('암호');
  await page.getByRole('button').click();
  await expect.element(field).toHaveAttribute('type', 'text');
  await page.getByRole('button').click();
  await expect.element(field).toHaveAttribute('type', 'password');
  expect(onVisibleChange.mock.calls.flat()).toEqual([true, false]);
});
