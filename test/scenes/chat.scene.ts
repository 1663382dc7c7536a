/*
 * Drives the chat with a scripted model that proposes two entities whenever a message contains
 * "추가". The proposal is refused the first time, then accepted and undone, and the entities on the
 * canvas are counted after both rounds.
 */
import { expect, onTestFinished, test } from 'vitest';
import { asks, ScriptedGateway } from '../gateway/ScriptedGateway.mjs';
import { startStandInGateway } from '../gateway/StandInGateway.mjs';
import { startPage } from './startPage';

test('by words alone the user has entities added, refuses others, and takes them back', async () => {
  const script = new ScriptedGateway().when(
    '추가',
    asks(['add_entity', { entityName: '창고' }], ['add_entity', { entityName: '재고이동' }]),
  );
  const { address, stop } = await startStandInGateway(script);
  onTestFinished(stop);
  const page = await startPage({ gateway: address });
  await page.getByRole('button', { name: 'AI 채팅' }).click();
  const entities = page.locator('.react-flow__node-entityNode');
  const box = page.getByLabel('메시지', { exact: true });
  const say = async (text: string) => {
    // Waits until the box can be written in again. The text goes to whatever has the focus, so the
    // box must keep it after the one click below.
    await expect.poll(() => box.getAttribute('readonly')).toBeNull();
    await page.keyboard.insertText(text);
    await page.keyboard.press('Enter');
  };
  const question = page.getByText('2개 작업 실행 대기');

  await box.click();
  await say('창고와 재고이동을 추가해줘');
  await question.waitFor();
  await say('취소');
  await question.waitFor({ state: 'detached' });
  expect(await entities.count()).toBe(0);

  await say('다시 추가해줘');
  await question.waitFor();
  await say('일괄 처리');
  await page.getByText('"재고이동" 엔터티가 추가되었습니다.').waitFor();
  // Nothing is pending now, so the same wish to cancel takes back what was done, both entities in
  // one step.
  await say('취소해줘');
  await page.getByText('실행 취소: 엔터티 추가: 창고, 재고이동').waitFor();
  await expect.poll(() => entities.count()).toBe(0);
});
