/*
 * Renders the kit's controls in a real browser and checks what the user would meet there: heights,
 * padding, classes, attributes and calls. The first test nests a form and a group to see which
 * size wins. The others feed a field a form state, put a mark inside it, and press a loading
 * button.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button, FormContainer, Input, InputGroup } from '@/ui/kit';

test('a control takes its own size, else that of its group, else that of its form', async () => {
  await render(
    <FormContainer size="lg">
      <Input aria-label="form" />
      <InputGroup size="md">
        <Input aria-label="group" />
        <Input aria-label="own" size="xs" />
      </InputGroup>
    </FormContainer>,
  );
  // Measured from the laid-out element, so the kit's styles have to be in effect for the numbers
  // to hold.
  const heightOf = async (name: string) =>
    ((await page.getByLabelText(name).findElement()) as HTMLElement).offsetHeight;
  // 56 comes from the form's lg, 44 from the group's md and 28 from the field's own xs.
  expect([await heightOf('form'), await heightOf('group'), await heightOf('own')]).toEqual([56, 44, 28]);
});

/**
 * Both names have an error, but `name` alone is touched, so `code` covers an error that must stay
 * hidden.
 */
const form = { touched: { name: true }, errors: { name: '이름을 입력하세요', code: '코드를 입력하세요' } };
test.each([
  { when: 'touched and in error', props: { field: { name: 'name' }, form }, isRed: true },
  { when: 'in error but untouched', props: { field: { name: 'code' }, form }, isRed: false },
  { when: 'declared valid', props: { field: { name: 'name' }, form, invalid: false }, isRed: false },
])('a field $when is red: $isRed', async ({ props, isRed }) => {
  await render(<Input aria-label="필드" {...props} />);
  const field = (await page.getByLabelText('필드').findElement()) as HTMLElement;
  expect(field.classList.contains('input-invalid')).toBe(isRed);
});

test('text keeps clear of what stands inside the field', async () => {
  await render(<Input aria-label="검색" prefix={<i style={{ display: 'block', width: 24 }} />} />);
  // The mark is 24px wide, which leaves 16px of the 40 as room around it.
  await expect.element(page.getByLabelText('검색')).toHaveStyle({ paddingLeft: '40px' });
});

test('a loading button shows it, keeps its label and ignores presses', async () => {
  const onClick = vi.fn();
  const { container } = await render(
    <Button loading onClick={onClick}>
      저장
    </Button>,
  );
  const button = page.getByRole('button', { name: '저장' });
  // Forced, since an ordinary click would wait for a button that may not accept one.
  await button.click({ force: true });
  expect(onClick).not.toHaveBeenCalled();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  expect(container.querySelector('.spinner')).not.toBeNull();
});
