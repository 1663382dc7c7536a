/*
 * Clicks and types through the choice controls in a browser and compares what they report with
 * what is expected. All tests share one mock, which is emptied before each of them. The cases tell
 * apart controls that keep their own state from those whose state is given by the screen around
 * them.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Checkbox } from './Checkbox';
import { Radio } from './Radio';
import { Select } from './Select';
import { Switcher } from './Switcher';

const told = vi.fn();
beforeEach(() => {
  told.mockClear();
});

/**
 * Passes on the first argument alone, so anything else a control hands over does not matter to the
 * comparisons.
 */
const report = (value: unknown) => told(value);
const reports = () => told.mock.calls.map(([value]) => value);

// Each case is clicked twice. Left to itself the box goes from true to false and back; held at
// true it reports false both times, because nothing here changes the prop.
test.each([
  { when: 'left to itself', props: { defaultChecked: true }, expected: [false, true] },
  { when: 'held by its screen', props: { checked: true }, expected: [false, false] },
  { when: 'read only', props: { defaultChecked: true, readOnly: true }, expected: [] },
])('a checkbox $when reports its new state', async ({ props, expected }) => {
  await render(
    <Checkbox {...props} onChange={report}>
      식별자
    </Checkbox>,
  );
  await page.getByRole('checkbox', { name: '식별자' }).click();
  await page.getByRole('checkbox', { name: '식별자' }).click();
  expect(reports()).toEqual(expected);
});

// The group's value and the boxes' values are separate objects with equal fields, so a comparison
// by identity would not find the ticked one.
test('a checkbox group reports its list, comparing records by their fields', async () => {
  await render(
    <Checkbox.Group value={[{ id: 'a' }]} onChange={report}>
      <Checkbox value={{ id: 'a' }}>가</Checkbox>
      <Checkbox value={{ id: 'b' }}>나</Checkbox>
    </Checkbox.Group>,
  );
  await page.getByText('나').click();
  await page.getByText('가').click();
  // The second list still holds b, so the group goes on from its own last list even though the
  // value passed in stayed the same.
  expect(reports()).toEqual([[{ id: 'a' }, { id: 'b' }], [{ id: 'b' }]]);
});

/**
 * Reports a choice without storing it; only the button changes the value, which shows whether the
 * group follows a change from outside.
 */
function Filter() {
  const [value, setValue] = useState('invalid');
  return (
    <>
      <Radio.Group value={value} onChange={report}>
        <Radio value="all">전체</Radio>
        <Radio value="invalid">미충족</Radio>
      </Radio.Group>
      <button type="button" onClick={() => setValue('all')}>
        초기화
      </button>
    </>
  );
}

test('a radio group follows its screen', async () => {
  await render(<Filter />);
  await expect.element(page.getByLabelText('미충족')).toBeChecked();
  await page.getByText('초기화').click();
  await expect.element(page.getByLabelText('전체')).toBeChecked();
  await page.getByText('미충족').click();
  // The button's change of value is not reported, only the user's click.
  expect(reports()).toEqual(['invalid']);
});

// A switch held at false reports false, the value it already has, while a free one reports its new
// state, true. Loading blocks the click altogether.
test.each([
  { when: 'held by its screen', props: { checked: false }, expected: [false] },
  { when: 'left to itself', props: {}, expected: [true] },
  { when: 'loading', props: { isLoading: true }, expected: [] },
])('a switch $when reports $expected', async ({ props, expected }) => {
  await render(<Switcher aria-label="상세" {...props} onChange={report} />);
  await page.getByRole('switch').click();
  expect(reports()).toEqual(expected);
});

test('a long list is searched by typing, and Escape closes only the list', async () => {
  const options = Array.from({ length: 1000 }, (_, at) => ({ value: at, label: `엔터티 ${at}` }));
  await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for a dialog that Escape would close
    <div onKeyDown={(event) => report(event.key)}>
      <Select options={options} value={null} onChange={report} placeholder="엔터티" />
    </div>,
  );
  const field = page.getByRole('combobox', { name: '엔터티' });
  await field.click();
  // From the freshly opened list, up wraps round to the last of the 1000 options, which must be
  // scrolled into view.
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByRole('option', { name: '엔터티 999' })).toBeInViewport();
  // The first press wraps from 999 back to 0, so twenty presses end at 19.
  await userEvent.keyboard('{ArrowDown}'.repeat(20));
  await expect.element(page.getByRole('option', { name: '엔터티 19' })).toBeInViewport();
  // Keys that bubbled to the outer div were reported too; dropping them leaves Escape as the only
  // thing that could be counted next.
  told.mockClear();
  await userEvent.keyboard('{Escape}');
  // Empty means that Escape did not reach the surrounding div.
  expect(reports()).toEqual([]);
  await expect.element(page.getByRole('option').first()).not.toBeInTheDocument();

  await field.fill('엔터티 77');
  await page.getByRole('option', { name: '엔터티 777' }).click();
  // The whole option is reported, not just its value.
  expect(reports()).toEqual([{ value: 777, label: '엔터티 777' }]);
});
