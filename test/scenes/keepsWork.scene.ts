/*
 * Checks which work outlives a reload, a closed window, a second window and a sign-out, for guests
 * and for users who sign in to a backend that the scene controls. Windows of one browser context
 * share their storage, so a second one meets the work of the first. Only the first window keeps
 * what is done in it; the second must say so and must not harm what is stored. A reload often
 * stands for the end of a window, so whatever is still there afterwards was stored.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import { choose } from './menus';
import { signIn, startCloudPage } from './startCloudPage';
import { startPage } from './startPage';

const addEntity = (page: Page) => choose(page, '다이어그램', '엔터티 추가');
const entities = (page: Page) => page.locator('.react-flow__node').filter({ hasText: '새엔터티명' });

/**
 * Registers a word by the import a user would take: a workbook with one row is built in memory and
 * given to the file chooser. The dialog is closed again at the end, so that the menus can be
 * reached.
 */
async function registerWord(page: Page, name: string): Promise<void> {
  const workbook = await writeWorkbook([
    { name: '단어사전', rows: [{ '논리명(한글)': name, 물리명: name }] },
  ]);
  await choose(page, '확장', '표준사전');
  // The wait begins before the click, or the chooser could open unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Excel 가져오기' }).click();
  await (await chooser).setFiles({ name: '사전.xlsx', mimeType: '', buffer: Buffer.from(workbook) });
  await page.getByText('단어 1건').waitFor();
  await page.getByRole('dialog').getByRole('button', { name: '닫기' }).last().click();
}

test('what was changed a moment before closing is there again, and can still be undone', async () => {
  const page = await startPage();
  await addEntity(page);
  await entities(page).waitFor();
  // The entity has only just appeared. Nothing here gives the page extra time to store it.
  await page.reload();
  await entities(page).waitFor();
  // The steps for undo have to survive the reload as well, not just the model.
  await page.getByRole('button', { name: '되돌리기' }).click();
  await entities(page).waitFor({ state: 'detached' });
});

test('a second window says that it keeps nothing, also when it closes, and leaves the work of the first alone', async () => {
  const page = await startPage();
  const second = await page.context().newPage();
  await addEntity(page);
  await entities(page).waitFor();
  await second.goto(page.url());
  await second.getByText('다른 창에 이미 열려 있습니다').waitFor();
  await second.getByRole('button', { name: '확인' }).click();
  // The second window does not take over when the first goes. It still has to ask before its own
  // entity is lost.
  await page.close();
  await second.getByRole('button', { name: '되돌리기' }).waitFor();
  await addEntity(second);
  const asked: string[] = [];
  // The listener must be there before the reload, which waits until the question is answered.
  second.once('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await second.reload();
  expect(asked).toEqual(['beforeunload']);
  await entities(second).first().waitFor();
  // One entity is that of the first window. Two would mean that the second had stored its own
  // after all.
  expect(await entities(second).count()).toBe(1);
});

test('a second window asks before words go that were registered in it, but not after a look at those of the first', async () => {
  const page = await startPage();
  await registerWord(page, '상품');
  // A page that is loaded anew writes its words first, and one that can be edited keeps the models.
  await page.reload();
  await addEntity(page);
  await entities(page).waitFor();
  const second = await page.context().newPage();
  const asked: string[] = [];
  // This listener serves both reloads: the first must leave the list empty, the second adds one
  // entry.
  second.on('dialog', (dialog) => {
    asked.push(dialog.type());
    void dialog.accept();
  });
  await second.goto(page.url());
  await second.getByRole('button', { name: '확인' }).click();
  await choose(second, '확장', '표준사전');
  // Choosing this option brings up the words of the first window. Looking at them is no work that
  // could be lost.
  await second.getByRole('combobox').last().click();
  await second.getByRole('option').click();
  await second.getByRole('dialog').getByText('상품').first().waitFor();
  await second.reload();
  expect(asked).toEqual([]);
  // The notice that nothing is kept comes again after each load and covers the page until it is
  // confirmed.
  await second.getByRole('button', { name: '확인' }).click();
  await registerWord(second, '주문');
  await second.reload();
  expect(asked).toEqual(['beforeunload']);
});

test('who signs out is told what goes, and Enter keeps it; only then does he start anew', async () => {
  const page = await startPage();
  const signOut = async () => {
    await page.getByRole('button', { name: /^Guest/ }).click();
    await page.getByRole('menuitem', { name: 'Sign Out' }).click();
    await page.getByText('표준사전, 분석 결과, API 키').waitFor();
  };
  const stay = async () => {
    await signOut();
    // Enter is pressed without moving the focus first, so the choice that is ready must be the
    // harmless one.
    await page.keyboard.press('Enter');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  };
  await stay();
  await addEntity(page);
  await entities(page).waitFor();
  await stay();
  await entities(page).waitFor();
  await signOut();
  await page.getByRole('button', { name: '로그아웃' }).click();
  await entities(page).waitFor({ state: 'detached' });
  // The number in brackets counts the entities: the new start has one empty model.
  await page.getByText('새모델 (0)').waitFor();
});

test('a window that keeps nothing deletes nothing when its user signs out, also once the other has closed', async () => {
  const page = await startPage();
  await addEntity(page);
  await entities(page).waitFor();
  const second = await page.context().newPage();
  await second.goto(page.url());
  await second.getByRole('button', { name: '확인' }).click();
  await page.close();
  await second.getByRole('button', { name: /^Guest/ }).click();
  // The wait for the load has to begin together with the click. There is no question to answer, as
  // this window has nothing of its own to delete.
  await Promise.all([
    second.waitForEvent('load'),
    second.getByRole('menuitem', { name: 'Sign Out' }).click(),
  ]);
  // The entity belongs to the first window, which is closed by now, so it can only come from the
  // storage.
  await entities(second).waitFor();
});

test('a server user reads which work besides models goes with him, and whoever may sign in next as well', async () => {
  const { page, backend } = await startCloudPage();
  await signIn(page, 'user1');
  await page.getByRole('button', { name: 'Skip' }).click();
  await registerWord(page, '상품');
  await page.getByText('김하나').click();
  await page.getByRole('menuitem', { name: 'Sign Out' }).click();
  await page.getByText('되돌릴 수 없습니다: 표준사전').waitFor();
  await page.getByRole('button', { name: '취소' }).click();
  // The session ends on the server without a sign-out, so the local work stays and the sign-in
  // page has to mention it.
  backend.endSessions('user1');
  await page.reload();
  await page.getByText('마지막 사용자의 작업이 있습니다: 표준사전.').waitFor();
});

test('a server user finds his models again, and the next user finds none of them', async () => {
  const { page, backend } = await startCloudPage();
  const greeting = page.getByRole('button', { name: 'Skip' });
  const newModel = async (name: string) => {
    await choose(page, '모델', '신규');
    await page.getByPlaceholder('모델명을 입력해주세요').fill(name);
    await page.keyboard.press('Enter');
    await addEntity(page);
  };
  await signIn(page, 'user1');
  await greeting.click();
  await newModel('영업');
  await newModel('인사');
  await page.reload();
  await entities(page).waitFor();
  // The entity alone would not tell the two models apart, so the name of the last one is looked
  // for too.
  await expect.poll(() => page.getByText('인사').count()).toBeGreaterThan(0);

  backend.endSessions('user1');
  await page.reload();
  await signIn(page, 'user2');
  await greeting.waitFor();
  expect(await page.getByText(/영업|인사/).count()).toBe(0);

  backend.endSessions('user2');
  await page.reload();
  await signIn(page, 'user1');
  // After another user has signed in, the names are gone for their owner as well.
  expect(await page.getByText(/영업|인사/).count()).toBe(0);
});
