/*
 * Types into the number and list boxes as a user would and compares two things: the text in the
 * box and the value handed to `onChange`. Small wrappers hold the state and print it in an
 * `output`, whose implicit role is status, so the tests can find it by that role.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ListBox } from './ListBox';
import { NumberBox, type NumberBoxProps } from './NumberBox';

function Counted({ start, ...rest }: Partial<NumberBoxProps> & { start: number }) {
  const [value, setValue] = useState(start);
  return (
    <>
      <NumberBox {...rest} aria-label="수" value={value} onChange={setValue} />
      <output>{value}</output>
    </>
  );
}

function Listed() {
  const [value, setValue] = useState(['이름']);
  return (
    <>
      <ListBox aria-label="목록" value={value} onChange={setValue} />
      <output>{JSON.stringify(value)}</output>
    </>
  );
}

const weight = { start: 0.4, min: 0, max: 1, isBounded: true };
// 1.5 lies outside the bounds, so 0.4 comes back, while 500 passes a max of 300 because
// `isBounded` is not set. An emptied box returns to its old value unless `emptyValue` gives
// another, here 60. 7.9 is cut to 7, not rounded to 8.
test.each([
  ['0.35', weight, '0.35'],
  ['1.5', weight, '0.4'],
  ['', weight, '0.4'],
  ['', { start: 120, emptyValue: 60 }, '60'],
  ['500', { start: 60, max: 300 }, '500'],
  ['7.9', { start: 3, isWhole: true }, '7'],
])('"%s" typed into %j leaves %s', async (typed, props, expected) => {
  await render(<Counted {...props} />);
  const box = page.getByLabelText('수');
  await userEvent.clear(box);
  if (typed) await userEvent.type(box, typed);
  // While the focus is still inside, the box shows just what was typed, even 1.5; an empty number
  // field reads as null.
  await expect.element(box).toHaveValue(typed ? Number(typed) : null);
  // Leaving the box settles the value.
  await userEvent.tab();
  await expect.element(box).toHaveValue(Number(expected));
  await expect.element(page.getByRole('status')).toHaveTextContent(expected);
});

// Browsers may step a focused number field with the wheel, so the box must lose focus and still
// hold 50.
test('a page that is scrolled over a number leaves it as it is', async () => {
  await render(<Counted start={50} />);
  const box = page.getByLabelText('수');
  await userEvent.click(box);
  await userEvent.wheel(box, { delta: { y: 100 } });
  await userEvent.wheel(box, { delta: { y: 100 } });
  await expect.element(box).not.toHaveFocus();
  await expect.element(box).toHaveValue(50);
  await expect.element(page.getByRole('status')).toHaveTextContent('50');
});

// The raw text and the parsed list differ on purpose: rewriting the box from the list would
// swallow each comma as it is typed.
test('a list box keeps a comma that was just typed, and lists no empty entries', async () => {
  await render(<Listed />);
  const box = page.getByLabelText('목록');
  await expect.element(box).toHaveValue('이름');
  await userEvent.clear(box);
  await userEvent.type(box, 'ID, 코드,, 번호 ,');
  await expect.element(box).toHaveValue('ID, 코드,, 번호 ,');
  await expect.element(page.getByRole('status')).toHaveTextContent('["ID","코드","번호"]');
});
