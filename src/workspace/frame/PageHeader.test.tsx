/*
 * Checks the header in a browser for two things that its parts can only break together: that the
 * controls fit a narrow screen, and that pressing them does not take the keyboard away from the
 * diagram.
 */
import './frame.css';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { activeModel } from '@/core/state/store';
import { SideNav } from '@/workspace/panel/SideNav';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import { boxOf, showDiagram } from '../../../test/showDiagram';
import { FavoritesBox } from './FavoritesBox';
import { PageHeader } from './PageHeader';

test('on a small screen at 150 % every control of the header is within reach', async () => {
  // A screen of 1280 by 720 at 150 % leaves 1280 / 1.5 = 853 by 720 / 1.5 = 480 CSS pixels.
  await page.viewport(853, 480);
  await renderInStore(<PageHeader />);
  await expect.element(page.getByRole('button', { name: '다크 모드' })).toBeVisible();
  const edges = [...document.querySelectorAll('header button, header [role="button"]')].map(
    (control) => control.getBoundingClientRect().right,
  );
  expect(Math.max(...edges)).toBeLessThanOrEqual(853);
  await page.viewport(1400, 900);
});

test('after a press in the frame of the page the keys still move and delete the selected boxes', async () => {
  await showDiagram(buildModel({ 고객: ['#고객번호'] }));
  await renderInStore(
    <>
      <PageHeader />
      <FavoritesBox onToolBarSelect={() => {}} />
      <SideNav />
    </>,
  );
  // Selects the box, which the keys below then act on.
  await userEvent.click(page.elementLocator(boxOf('고객')).getByText('고객', { exact: true }));
  await page.getByRole('button', { name: '다크 모드' }).click();
  await userEvent.keyboard('{ArrowRight}');
  await page.getByRole('button', { name: '엔터티 추가' }).first().click();
  await userEvent.keyboard('{ArrowRight}');
  await page.getByRole('button', { name: '패널 접기' }).click();
  await userEvent.keyboard('{ArrowRight}');
  // Each of the three arrow presses follows a click in another part of the frame: header,
  // favourites, side panel. Had one of them kept the keys, `x` would stop short of 30.
  await expect.poll(() => activeModel().nodes[0].position.x).toBe(30);
  await page.getByRole('group', { name: '속성 보기' }).getByRole('button').first().click();
  await userEvent.keyboard('{Delete}');
  // The question is proof enough that Delete arrived with the box still selected.
  await expect.element(page.getByText('선택한 엔터티 "고객"을 삭제하시겠습니까?')).toBeVisible();
});
