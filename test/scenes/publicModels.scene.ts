/*
 * Follows one model of a signed-in user from its first entity through the cloud and publication to
 * a copy of it. The number of entities tells the two apart: the copy has the one that was
 * published, the first also has the one added later.
 */
import { expect, test } from 'vitest';
import { choose } from './menus';
import { signIn, startCloudPage } from './startCloudPage';

test('who copies her own public model gets a second one, and what she did to the first stays', async () => {
  const { page, backend } = await startCloudPage();
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await signIn(page, 'user1');
  await press('Skip');
  await choose(page, '모델', '신규');
  await page.getByPlaceholder('모델명을 입력해주세요').fill('영업');
  await page.keyboard.press('Enter');
  const entities = page.locator('.react-flow__node');
  await choose(page, '다이어그램', '엔터티 추가');
  await entities.waitFor();

  await choose(page, '커뮤니티', '모델 공개하기');
  // A model that exists only locally is refused, so saving it to the cloud has to come first.
  await page.getByText('먼저 모델을 클라우드에 저장해주세요.').waitFor();
  await choose(page, '모델', '클라우드 저장');
  await page.getByRole('dialog').getByRole('button', { name: '저장', exact: true }).click();
  await expect.poll(() => backend.models.size).toBe(1);
  // The backend holds the model before the page is done with saving, so the note has to go before
  // the next command.
  await expect.poll(() => page.getByText('클라우드에 저장 중...').count()).toBe(0);
  await choose(page, '커뮤니티', '모델 공개하기');
  await press('확인');
  await page.getByText("'영업' 모델이 성공적으로 공개되었습니다.").waitFor();
  // This entity is added after publication and must not turn up in the copy.
  await choose(page, '다이어그램', '엔터티 추가');

  await choose(page, '커뮤니티', '공개모델 검색');
  await page.getByRole('dialog').getByText('영업', { exact: true }).click();
  await page.getByAltText('모델 미리보기').waitFor();
  await page.getByRole('checkbox', { name: '영업 선택' }).check();
  await press('복제 (1개)');
  await page.getByText('1개의 모델이 성공적으로 복제되었습니다.').waitFor();
  await press('확인');
  await page.getByText('공개데이터모델이 성공적으로 복제되었습니다.').waitFor();
  await expect.poll(() => entities.count()).toBe(1);
  await page.getByText('영업 (#1) (2)').click();
  await expect.poll(() => entities.count()).toBe(2);
});
