/*
 * Renders the same field valid, invalid and valid again in a browser, once per layout, to check
 * label text, error message and height.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FormContainer, FormItem } from './FormItem';
import { Input } from './Input';

// The colon belongs to the horizontal label only; the asterisk comes first in both.
test.each([
  { layout: 'vertical' as const, label: '*이름' },
  { layout: 'horizontal' as const, label: '*이름:' },
])('a $layout item shows its label and error, and keeps its height', async ({ layout, label }) => {
  const item = (invalid: boolean) => (
    <FormContainer layout={layout}>
      <FormItem label="이름" asterisk htmlFor="name" invalid={invalid} errorMessage="이름을 입력하세요">
        <Input id="name" />
      </FormItem>
    </FormContainer>
  );
  const screen = await render(item(false));
  expect(screen.container.querySelector('label')?.textContent).toBe(label);
  const height = screen.container.offsetHeight;

  await screen.rerender(item(true));
  await expect.element(page.getByRole('alert')).toHaveTextContent('이름을 입력하세요');
  // The message must take no room of its own, or the fields below would jump.
  expect(screen.container.offsetHeight).toBe(height);
  await screen.rerender(item(false));
  // The leaving message stays mounted while it fades, so this check has to retry.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
