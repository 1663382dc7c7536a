import './frame.css';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderInStore } from '../../../test/renderInStore';
import { PageHeader } from './PageHeader';

test('on a small screen at 150 % every control of the header is within reach', async () => {
  await page.viewport(853, 480);
  await renderInStore(<PageHeader />);
  await expect.element(page.getByRole('button', { name: '다크 모드' })).toBeVisible();
  const edges = [...document.querySelectorAll('header button, header [role="button"]')].map(
    (control) => control.getBoundingClientRect().right,
  );
  expect(Math.max(...edges)).toBeLessThanOrEqual(853);
  await page.viewport(1400, 900);
});
