/*
 * Works the notification menu by keyboard alone in a browser; a row that still has focus after the
 * last Enter shows the menu stayed open.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NotificationDropdown } from './NotificationDropdown';

test('arrow keys reach the notifications, and the menu stays open while they are read', async () => {
  await render(<NotificationDropdown />);
  await userEvent.keyboard('{Tab}{Enter}{ArrowDown}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'You have a new message' })).toHaveFocus();
});
