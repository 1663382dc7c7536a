/*
 * Checks how menus, lists and calendars share the Escape key with the dialogs around them, and
 * that they lie above those dialogs. The first table opens each control inside two nested dialogs
 * and presses Escape twice; the second opens one on a plain page with the focus in an awkward
 * place. Each sample brings its own way to find something inside the opened layer.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Dialog } from './Dialog';
import { Dropdown } from './Dropdown';
import { DatePicker } from './dates/DatePicker';
import { Select } from './Select';

test.each([
  {
    what: 'a menu',
    control: (
      <Dropdown title="열기">
        <Dropdown.Item>항목</Dropdown.Item>
      </Dropdown>
    ),
    inside: () => page.getByRole('menuitem'),
  },
  {
    what: 'a list',
    control: <Select aria-label="열기" options={[{ value: 1, label: '항목' }]} />,
    inside: () => page.getByRole('option'),
  },
  {
    what: 'a calendar',
    control: <DatePicker aria-label="열기" />,
    inside: () => page.getByRole('button', { name: '다음' }),
  },
])('$what opened from an urgent dialog lies above it, and Escape closes it alone', async (sample) => {
  // Both dialogs share this spy, so a single call at the end means that only one of them answered.
  const close = vi.fn();
  await render(
    <Dialog isOpen closable={false} overlayClassName="dialog-overlay-high-priority" onRequestClose={close}>
      <Dialog isOpen overlayClassName="dialog-overlay-high-priority" closable={false} onRequestClose={close}>
        {sample.control}
      </Dialog>
    </Dialog>,
  );
  // Neither dialog has a close button, which leaves the toggle of the menu as the only button on
  // the page.
  const toggle = sample.what === 'a menu' ? page.getByRole('button') : page.getByLabelText('열기');
  await toggle.click();
  // The pointer has to reach the entry, which it could not do if a dialog covered it.
  await sample.inside().hover();
  await userEvent.keyboard('{Escape}');
  await expect.element(sample.inside()).not.toBeInTheDocument();
  expect(close).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
});

test.each([
  {
    what: 'a menu without rows',
    control: (
      <Dropdown title="열기">
        <Dropdown.Item variant="header">알림</Dropdown.Item>
      </Dropdown>
    ),
    // A header is no menu item, so the opened menu has no row to take the focus.
    open: () => userEvent.keyboard('{Tab}{Enter}'),
    inside: () => page.getByText('알림'),
  },
  {
    what: 'a calendar',
    control: <DatePicker aria-label="열기" />,
    // Tab moves the focus on from the field after the calendar has opened.
    open: async () => {
      await page.getByLabelText('열기').click();
      await userEvent.tab();
    },
    inside: () => page.getByRole('button', { name: '다음' }),
  },
])('Escape closes $what wherever the focus is', async ({ control, open, inside }) => {
  await render(
    <>
      {control}
      <button type="button">뒤에</button>
    </>,
  );
  await open();
  // Without seeing it open first, the absence checked below would prove nothing.
  await expect.element(inside()).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(inside()).not.toBeInTheDocument();
});
