/*
 * Presses the same item twice in a browser, for both selection types, and compares the reported
 * choices.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Segment } from './Segment';

// Both start from "a". With a single choice the second press reports nothing; with several, the
// first adds "b" and the second takes it away.
test.each([
  { selectionType: 'single' as const, expected: [['b']] },
  { selectionType: 'multiple' as const, expected: [['a', 'b'], ['a']] },
])('a $selectionType segment reports its choice', async ({ selectionType, expected }) => {
  const onChange = vi.fn();
  await render(
    <Segment selectionType={selectionType} defaultValue="a" onChange={onChange}>
      <Segment.Item value="a">논리</Segment.Item>
      <Segment.Item value="b">물리</Segment.Item>
    </Segment>,
  );
  await page.getByRole('button', { name: '물리' }).click();
  await page.getByRole('button', { name: '물리' }).click();
  expect(onChange.mock.calls.map(([choice]) => choice)).toEqual(expected);
});
