/*
 * Drags and edits entities of a sample shop and checks that undo touches the right step of the
 * right model. Positions come from the transform of the box, so they are in units of the diagram,
 * while the mouse moves in pixels of the screen.
 */
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { openFile } from './menus';
import { startPage } from './startPage';

const boxOf = (page: Page, name: string) =>
  page.locator('.react-flow__node-entityNode', { has: page.getByText(name, { exact: true }) });

/** Where a box stands on the diagram, whatever the view shows. */
const placeOf = (box: Locator) =>
  box.evaluate((element) => Math.round(new DOMMatrix(getComputedStyle(element).transform).e));

async function drag(page: Page, box: Locator, dx: number): Promise<void> {
  const place = await box.boundingBox();
  if (!place) throw new Error('The box is not on show');
  // The point lies just inside the top left corner, 12 to the right and 15 down, where the drag
  // takes hold of the box.
  const [x, y] = [place.x + 12, place.y + 15];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + dx, y, { steps: 3 });
  await page.mouse.up();
}

test('models are switched fast without mixing, and each keeps its own last step', async () => {
  const page = await startPage();
  await openFile(page, 'resources/samples/1-online-shop.json');
  const box = boxOf(page, '반품');
  await box.waitFor();
  const start = await placeOf(box);
  await drag(page, box, 100);

  const shop = page.getByText(/^온라인 쇼핑몰 \(\d+\)$/);
  const empty = page.getByText(/^새모델 \(\d+\)$/);
  const counts = [await shop.textContent(), await empty.textContent()];
  // Nothing waits between the clicks, so one switch may begin while the last is still at work.
  for (let turn = 0; turn < 5; turn++) {
    await empty.click();
    await shop.click();
  }
  await box.waitFor();
  expect([await shop.textContent(), await empty.textContent()]).toEqual(counts);
  // 100 pixels of the mouse are 100 units here only because the diagram is shown at a zoom of 1.
  expect(await placeOf(box)).toBe(start + 100);
  // The last step must still be the drag: neither the switches nor the other model may have put
  // one of their own on top.
  await page.keyboard.press('Control+z');
  await expect.poll(() => placeOf(box)).toBe(start);
});

test('Ctrl+Z while a question stands leaves the name behind it as it was typed', async () => {
  const page = await startPage();
  await openFile(page, 'resources/samples/1-online-shop.json');
  const name = boxOf(page, '쿠폰').locator('.attr-row').first();
  await name.click();
  await page.keyboard.type('X');
  await page.getByText('Copyright').click();
  const apply = page.getByRole('button', { name: /변경 적용/ });
  await apply.waitFor();
  // The question is still open, so this must not take back the typed `X` in the field behind it.
  await page.keyboard.press('Control+z');
  await apply.click();
  await apply.waitFor({ state: 'detached' });
  expect(await name.getByRole('textbox').inputValue()).toBe('쿠폰번호X');
});
