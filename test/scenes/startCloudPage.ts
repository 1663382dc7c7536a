import type { Page } from 'playwright';
import { onTestFinished } from 'vitest';
import { CLOUD_FOLDER } from '../backend/buildPage.mjs';
import type { StandInBackend } from '../backend/StandInBackend.mjs';
import { startBackend } from '../backend/startBackend.mjs';
import { openPage } from './startPage';

/** The server edition in a plain browser, with a stand-in for its server. */
export async function startCloudPage(): Promise<{ page: Page; backend: StandInBackend; address: string }> {
  const { address, backend, stop } = await startBackend(CLOUD_FOLDER);
  onTestFinished(stop);
  return { page: await openPage(address), backend, address };
}

/** Signs in as one of the stand-in's users, whose passwords are their ids. */
export async function signIn(page: Page, user: string): Promise<void> {
  await page.getByRole('tab', { name: 'ID 로그인' }).click();
  await page.getByLabel('로그인 ID', { exact: true }).fill(user);
  await page.getByLabel('비밀번호', { exact: true }).fill(user);
  await page.getByRole('button', { name: '로그인', exact: true }).click();
  await page.getByRole('button', { name: '모델', exact: true }).waitFor();
}
