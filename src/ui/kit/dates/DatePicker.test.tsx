/*
 * Drives the date and time fields as a user would, with pointer and keys, and compares the text
 * shown and the values reported. Dates are fixed in 2026, so the results do not hang on today.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DatePicker } from './DatePicker';
import { TimeInput } from './TimeInput';

/**
 * Months count from 0, so 7 is August.
 */
const day = (date: number) => new Date(2026, 7, date);

test('a date is chosen with the pointer, the keyboard or by typing, between its limits', async () => {
  const onChange = vi.fn();
  await render(
    <DatePicker
      aria-label="기준일"
      inputtable
      defaultMonth={day(1)}
      maxDate={day(20)}
      onChange={(value) => onChange(value)}
    />,
  );
  const field = page.getByLabelText('기준일');
  await field.click();
  await page.getByRole('button', { name: '2026년 8월 14일' }).click();
  await expect.element(field).toHaveValue('2026-08-14');
  // Choosing a day has closed the panel, which also sends the focus back to the field; the keys
  // below rely on that.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('button', { name: '2026년 8월 14일' })).toHaveFocus();
  // From 14 August two weeks up is 31 July, a day to the left 30 July. The page turns to July on
  // the way.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowLeft}{Enter}');
  await expect.element(field).toHaveValue('2026-07-30');

  await field.fill('2026-09-30');
  await userEvent.keyboard('{Enter}');
  await field.fill('내일');
  await userEvent.keyboard('{Enter}');
  // 30 September was cut back to the limit, 20 August, and the word that is no date was dropped.
  await expect.element(field).toHaveValue('2026-08-20');
  // Three changes for four entries: the text that could not be read reports nothing.
  expect(onChange.mock.calls.flat()).toEqual([day(14), new Date(2026, 6, 30), day(20)]);
});

test('a range left with only its start is given up', async () => {
  const onChange = vi.fn();
  await render(
    <>
      <p>빈 곳</p>
      <DatePicker.DatePickerRange aria-label="기간" defaultMonth={day(1)} onChange={onChange} />
    </>,
  );
  const field = page.getByLabelText('기간');
  await field.click();
  await page.getByRole('button', { name: '2026년 8월 14일' }).click();
  // A press outside closes the panel while the end is still missing.
  await page.getByText('빈 곳').click();
  await expect.element(field).toHaveValue('');
  expect(onChange).toHaveBeenLastCalledWith([null, null]);
});

test('digits fill a time field by field', async () => {
  const onChange = vi.fn();
  await render(<TimeInput defaultValue={day(1)} format="12" onChange={onChange} />);
  await page.getByRole('spinbutton', { name: '시' }).click();
  // 3 completes the hour and moves on, 4 and 5 fill the minute, and p makes it afternoon: 15:45.
  await userEvent.keyboard('345p');
  expect(onChange).toHaveBeenLastCalledWith(new Date(2026, 7, 1, 15, 45));
});
