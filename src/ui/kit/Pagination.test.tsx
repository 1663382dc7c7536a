/*
 * Clicks through a pager in a real browser and compares the pages it reports.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Pagination } from './Pagination';

test('a pager steps, jumps and stays within its pages', async () => {
  const onChange = vi.fn();
  // 95 items make 10 pages, so 99 starts at 10: back to 9, jump to 4, first 1, next 2.
  await render(<Pagination total={95} pageSize={10} currentPage={99} onChange={onChange} />);
  await expect.element(page.getByRole('button', { name: '다음' })).toBeDisabled();
  for (const name of ['이전', '5쪽 앞으로', '1쪽', '다음']) {
    await page.getByRole('button', { name, exact: true }).click();
  }
  expect(onChange.mock.calls.flat()).toEqual([9, 4, 1, 2]);
});
