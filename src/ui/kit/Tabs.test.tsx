/*
 * Checks in a real browser that tabs switch by themselves when given a `defaultValue` and wait for
 * their owner when given a `value`. Both tests use the same three tabs, the middle one disabled.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tabs, type TabsProps } from './Tabs';

/**
 * Content of the disabled tab: a call to it would show that a closed panel was rendered.
 */
const Never = vi.fn(() => null);

const open = (props: TabsProps) =>
  render(
    <Tabs {...props}>
      <Tabs.TabList>
        <Tabs.TabNav value="a">구조</Tabs.TabNav>
        <Tabs.TabNav value="b" disabled>
          의미
        </Tabs.TabNav>
        <Tabs.TabNav value="c">속성</Tabs.TabNav>
      </Tabs.TabList>
      <Tabs.TabContent value="a">구조 분석</Tabs.TabContent>
      <Tabs.TabContent value="b">
        <Never />
      </Tabs.TabContent>
      <Tabs.TabContent value="c">속성 분석</Tabs.TabContent>
    </Tabs>,
  );

test('tabs left to themselves open the chosen panel, also by arrow keys', async () => {
  const onChange = vi.fn();
  await open({ defaultValue: 'a', onChange });
  // Pressing the open tab reports nothing but gives it the focus, from which the arrow key starts.
  await page.getByRole('tab', { name: '구조' }).click();
  expect(onChange).not.toHaveBeenCalled();

  // One step from `a` skips the disabled `b` and lands on `c`.
  await userEvent.keyboard('{ArrowRight}');
  expect(onChange.mock.calls).toEqual([['c']]);
  await expect.element(page.getByRole('tabpanel', { name: '속성' })).toHaveTextContent('속성 분석');
  await expect.element(page.getByText('구조 분석')).not.toBeInTheDocument();
  expect(Never).not.toHaveBeenCalled();
});

test('tabs held by their screen wait for it', async () => {
  const onChange = vi.fn();
  await open({ value: 'a', onChange });
  await page.getByRole('tab', { name: '속성' }).click();
  // The press is reported, yet the first panel stays because `value` is still `a`.
  expect(onChange.mock.calls).toEqual([['c']]);
  await expect.element(page.getByText('구조 분석')).toBeVisible();
});
