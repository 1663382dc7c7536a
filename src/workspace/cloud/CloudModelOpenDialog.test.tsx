import { expect, test } from 'vitest';
import { getCloudModels, saveModelToCloudApi } from '@/account/client/cloudModels';
import { signInWithId } from '@/account/session/signIn';
import { store } from '@/core/state/store';
import { standInBackend } from '../../../test/backend/answerFetch';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import CloudModelOpenDialog from './CloudModelOpenDialog';

async function open(...names: string[]) {
  const backend = standInBackend();
  await signInWithId('user1', 'user1');
  for (const modelName of names) {
    await saveModelToCloudApi(buildModel({ 고객: [] }, [], { modelName, projectNm: '차세대' }), 'user1');
  }
  const models = await getCloudModels('user1');
  const screen = await renderInStore(<CloudModelOpenDialog isOpen models={models} onClose={() => {}} />);
  // `tick` finds a model by the checkbox of its row, so the rows must be unfolded first.
  await screen.getByRole('button', { name: '모두 펼치기' }).click();
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  const tick = (name: string) => screen.getByRole('checkbox', { name: `${name} 선택` }).click();
  return { backend, screen, press, tick };
}

test('models are deleted one question after the other, in the order in which they were ticked', async () => {
  const { backend, screen, press, tick } = await open('하나', '둘', '셋');
  // Not the order of saving, so the order of the questions can come from the ticking alone.
  for (const name of ['셋', '하나', '둘']) await tick(name);
  await press('삭제');
  await expect.element(screen.getByText('정말로 "셋" 모델을 삭제하시겠습니까?')).toBeVisible();
  await press('확인');
  // The second question is about "하나". Skipping it counts as the one failure in the final notice.
  await expect.element(screen.getByText('모델 삭제 확인 (2/3)')).toBeVisible();
  await press('건너뛰기');
  await expect.element(screen.getByText('정말로 "둘" 모델을 삭제하시겠습니까?')).toBeVisible();
  await press('확인');
  await expect.element(screen.getByText('2개 모델 삭제 완료, 1개 실패')).toBeVisible();
  // The backend is asked too: of the three, the skipped model alone still has the status "001".
  const inUse = [...backend.models.values()].filter(({ mdlrmdlScd }) => mdlrmdlScd === '001');
  expect(inUse.map(({ modelNm }) => modelNm)).toEqual(['하나']);
});

test('a deleted model stays deleted whatever is starred, until it is taken back into use', async () => {
  const { screen, press, tick } = await open('하나', '둘');
  // Nothing is ticked yet, so this press brings an alert and no question; closing the alert brings
  // the hint back.
  await press('삭제');
  await screen.getByRole('alert').getByRole('button').click();
  await expect.element(screen.getByText('모델을 선택하고 열기 버튼을 클릭하세요')).toBeVisible();
  await tick('둘');
  await press('삭제');
  await press('확인');
  await expect.element(screen.getByText('모델이 성공적으로 삭제되었습니다.')).toBeVisible();
  await screen.getByRole('checkbox', { name: '삭제된 모델 표시' }).click();
  // A star changes the favorites in the store, and the groups are built anew from them. The
  // changed status has to outlast that.
  await screen.getByRole('button', { name: '즐겨찾기 추가', exact: true }).first().click();
  expect(store.getState().auth.user.favMdlrmdlCn).toHaveLength(1);
  await expect.element(screen.getByText('삭제', { exact: true }).first()).toBeVisible();

  // The deletion has emptied the selection, so this ticks the model again; the reset button wants
  // exactly one.
  await tick('둘');
  await press('상태초기화');
  await press('확인');
  await expect.element(screen.getByText('모델 상태가 성공적으로 초기화되었습니다.')).toBeVisible();
  // The dialog still has the list it was given at the start, so the second "정상" comes from the
  // status change kept in the dialog.
  expect(screen.getByText('정상', { exact: true }).elements()).toHaveLength(2);
});
