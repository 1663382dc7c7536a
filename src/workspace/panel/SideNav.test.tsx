/*
 * Renders the side panel in a real browser against the shared store and checks what survives a
 * search that hides the lists: the unfolded project, the focus in the search field and an open
 * name field.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import { SideNav } from './SideNav';

test('after a search a project is still unfolded, and an open name field takes nothing that is typed', async () => {
  const open = (modelName: string) =>
    buildModel({}, [], { key: modelName, modelName, projectNm: '통합고객' });
  store.dispatch(commonActions.openModels([open('고객관리'), open('주문관리')]));
  await renderInStore(<SideNav />);
  const other = page.getByRole('button', { name: /^주문관리/ });
  await page.getByRole('button', { name: /^통합고객/ }).click();
  await expect.element(other).toBeVisible();

  const search = page.getByRole('textbox', { name: /검색/ });
  await search.fill('없는 이름');
  await expect.element(page.getByText('검색 결과가 없습니다.')).toBeVisible();
  // The lists are still mounted behind the search but hidden, and a query by role skips what is
  // hidden.
  expect(other.query()).toBeNull();
  await page.getByRole('button', { name: '지우기' }).click();
  await expect.element(other).toBeVisible();
  await expect.element(search).toHaveFocus();
  await search.fill('주문관리');
  await page.getByRole('button', { name: '초기화' }).click();
  await expect.element(search).toHaveFocus();

  await page.getByRole('button', { name: '새 모델' }).click();
  // Two syllables hide the lists and two Backspaces bring them back. The returning name field must
  // not take the focus, or further typing would land in it.
  await search.fill('고객');
  await userEvent.keyboard('{Backspace}{Backspace}');
  await expect.element(page.getByLabelText('새 모델 이름')).toBeVisible();
  await expect.element(search).toHaveFocus();
});
