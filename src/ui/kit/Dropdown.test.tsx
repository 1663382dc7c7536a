/*
 * Mounts a dropdown in a browser and checks which callbacks fire, in what order, and whether the
 * menu is still there afterwards. Every callback writes into one shared mock under its own name,
 * so a single list of calls shows the order across all of them. Each test starts from `open`,
 * which leaves the menu on show and the mock empty.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Dropdown } from './Dropdown';

const told = vi.fn();
beforeEach(() => {
  told.mockClear();
});

const menu = () => page.getByRole('menu');

async function open() {
  await render(
    <>
      <p>빈 곳</p>
      <Dropdown
        title="모델"
        onSelect={(key) => told('select', key)}
        onOpen={() => told('open')}
        onClose={() => told('close')}
        onToggle={(isOpen) => told('toggle', isOpen)}
      >
        <Dropdown.Item variant="header">김모델</Dropdown.Item>
        <Dropdown.Item eventKey="new" onClick={() => told('click')} onSelect={(key) => told('own', key)}>
          새 모델
        </Dropdown.Item>
        <Dropdown.Item eventKey="off" disabled>
          저장
        </Dropdown.Item>
        <Dropdown.Menu title="내보내기">
          <Dropdown.Item eventKey="json">JSON</Dropdown.Item>
        </Dropdown.Menu>
      </Dropdown>
    </>,
  );
  await page.getByRole('button', { name: '모델' }).click();
  await expect.element(menu()).toBeVisible();
  // Drops the calls made by the opening itself, so the tests see only what follows.
  told.mockClear();
}

test('choosing a row reports it once and closes the menu', async () => {
  await open();
  await page.getByRole('menuitem', { name: '새 모델' }).click();
  // The row's own handlers come before the dropdown's, and closing comes last.
  expect(told.mock.calls).toEqual([
    ['click'],
    ['own', 'new'],
    ['select', 'new'],
    ['close'],
    ['toggle', false],
  ]);
  await expect.element(menu()).not.toBeInTheDocument();
});

test('headings and disabled rows choose nothing', async () => {
  await open();
  await page.getByText('김모델').click();
  // Forced, since the click would otherwise wait for the disabled row to become enabled.
  await page.getByRole('menuitem', { name: '저장' }).click({ force: true });
  expect(told).not.toHaveBeenCalled();
  await expect.element(menu()).toBeVisible();
});

test('a plain press outside closes the menu, others leave it open', async () => {
  await open();
  const outside = page.getByText('빈 곳');
  await outside.click({ modifiers: ['Shift'] });
  await outside.click({ button: 'right' });
  expect(told).not.toHaveBeenCalled();
  await outside.click();
  expect(told.mock.calls).toEqual([['close'], ['toggle', false]]);
});

test('a press on the toggle closes the open menu', async () => {
  await open();
  await page.getByRole('button', { name: '모델' }).click();
  // One close and no second opening: the press must not count as one outside and then again as a
  // click on the toggle.
  expect(told.mock.calls).toEqual([['close'], ['toggle', false]]);
});

test('the menu is steered by keys, down into a nested list', async () => {
  await open();
  // After opening by mouse no row has focus yet: ArrowUp takes the last one, the nested list, and
  // ArrowRight goes into it.
  await userEvent.keyboard('{ArrowUp}{ArrowRight}');
  await expect.element(page.getByRole('menuitem', { name: 'JSON' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(told).toHaveBeenCalledWith('select', 'json');
  await expect.element(menu()).not.toBeInTheDocument();
});
