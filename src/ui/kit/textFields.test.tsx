/*
 * Tabs through real fields in a browser and records for each whether `isInTextField` counts it as
 * a place to write.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Checkbox, Input, isInTextField, Select, Switcher } from '@/ui/kit';

const options = [{ value: '운영', label: '운영' }];

test('keys belong to a field only where text is written', async () => {
  await render(
    <>
      <Input aria-label="이름" />
      <Input aria-label="설명" textArea />
      <Checkbox aria-label="사용" />
      <Switcher aria-label="식별" />
      <Select aria-label="상태" isSearchable={false} options={options} />
      <Select aria-label="모델" options={options} />
    </>,
  );
  const found: Record<string, boolean> = {};
  // Tab moves the focus on keydown, so its keyup already goes to the newly focused field, and the
  // answer is filed under that field's label.
  const note = (event: KeyboardEvent) => {
    found[document.activeElement?.ariaLabel ?? ''] = isInTextField(event);
  };
  document.addEventListener('keyup', note);
  // One press for each of the six fields.
  for (let i = 0; i < 6; i++) await userEvent.tab();
  document.removeEventListener('keyup', note);
  expect(found).toEqual({ 이름: true, 설명: true, 사용: false, 식별: false, 상태: false, 모델: true });
});
