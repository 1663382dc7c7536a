/*
 * Runs `closeAllModels` over four changed models of one name, with a fake desktop bridge whose
 * save always succeeds as `/판매 2024.json`. The first round ends in a cancel and must close
 * nothing, though the save made on the way stands. The second starts from that state.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { DesktopBridge } from '@/core/host/bridge';
import { commonActions } from '@/core/state/commonSlice';
import { listModels, store } from '@/core/state/store';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import { press, startAfresh } from '../../../test/windowUnderTest';
import { CommandHost } from '../commands/CommandHost';
import { closeAllModels } from './closeAllModels';

afterEach(() => {
  globalThis.desktopBridge = undefined;
});

const keys = () => listModels().map((model) => model.key);

test('models of one name are each asked about under their own number, and close together after the last answer', async () => {
  startAfresh();
  const exportJson = async () => ({ success: true, filePath: '/판매 2024.json' });
  globalThis.desktopBridge = { isDesktop: true, exportJson } as unknown as DesktopBridge;
  for (const key of ['a', 'b', 'c', 'd']) {
    const model = buildModel({ 고객: ['#번호'] }, [], { key, modelName: '새모델', changed: true });
    store.dispatch(commonActions.setModelInfo(model));
  }
  await renderInStore(<CommandHost />);
  const answer = async (number: number, given: string) => {
    await expect.element(page.getByText(`새모델 (#${number}) 모델이 수정되었습니다.`)).toBeVisible();
    await press(given);
  };

  await closeAllModels();
  await answer(1, '저장 안하고 닫기');
  await answer(2, '저장');
  await answer(3, '저장 안하고 닫기');
  await answer(4, '취소');
  expect(keys()).toEqual(['a', 'b', 'c', 'd']);
  // The save outlives the cancelled round: `b` is no longer changed and bears the name taken from
  // the path.
  expect(listModels()[1]).toMatchObject({ changed: false, sourceFileName: '판매 2024' });

  await closeAllModels();
  await answer(1, '저장 안하고 닫기');
  // `b` is not asked about again, and its file name sets it apart, so `c` moves up from 3 to 2.
  await answer(2, '무시');
  expect(keys()).toEqual(['a', 'b', 'c', 'd']);
  await answer(3, '저장');
  // Polled, because the models close in a promise callback after the last answer.
  await expect.poll(keys).toEqual(['c']);
});
