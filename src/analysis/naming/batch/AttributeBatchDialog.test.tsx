/*
 * Drives the batch dialog in a browser: a CSV text is handed in as the chosen file, buttons are
 * pressed by their Korean labels, and the outcome is read from the page, the store and the
 * messages gathered in `said`. Before each test the state starts afresh and a model with one
 * entity is put on show, which some tests replace with their own. Emptying `batchPlans` plays a
 * restart, since plans live in memory while the results of the steps are kept.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { isUndoRedoInProgress, redo, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { updateAttribute } from '@/editing/attributes';
import { buildModel, rowsOf } from '../../../../test/buildModel';
import { buildNamed } from '../../../../test/buildNamed';
import { giveFile } from '../../../../test/giveFile';
import { renderInStore } from '../../../../test/renderInStore';
import { press, said, startAfresh } from '../../../../test/windowUnderTest';
import AttributeBatchDialog from './AttributeBatchDialog';
import { batchPlans } from './batchPlans';

/**
 * Comes before 업로드 is pressed, since the button asks for the file at once. `onRead` lets a test
 * change something while the file is being read.
 */
const give = (text: string, onRead?: () => void) => giveFile(text, 'attributes.csv', onRead);

beforeEach(async () => {
  startAfresh();
  const model = buildNamed({ '고객:TB_CUST': ['#고객번호:CUST_NO', '고객명:CUST_NM'] }, []);
  store.dispatch(commonActions.setModelInfo(model));
  await renderInStore(<AttributeBatchDialog isOpen onClose={() => {}} />);
});

/**
 * Reads the store anew at each call, so that it can be polled until an edit has arrived.
 */
const entity = () => rowsOf(activeModel(), activeModel().nodes[0].id);

test('corrections are shown before they are made, also after a restart, and taken back', async () => {
  // TB_CUST has no column X, so the comparison counts one change and one error, and the button
  // offers 1건.
  give('테이블물리명,속성물리명,속성논리명\nTB_CUST,CUST_NM,성명\nTB_CUST,X,이름');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  await expect.element(page.getByRole('row', { name: /CUST_NM/ })).toHaveTextContent(/수정성명고객명대체/);
  // The plan is gone as after a restart, and the second step has to make it again from the kept
  // setup before its button can be pressed.
  batchPlans.set({});
  await press('이전 단계');
  await page.getByRole('tab', { name: '2. 반영 작업' }).click();
  await press('속성 수정 반영 (1건)');
  await expect.poll(entity).toEqual(['#고객번호', '성명']);
  undo();
  await expect.element(page.getByRole('button', { name: '속성 수정 반영 (1건)' })).toBeEnabled();
  // An enabled button doesn't prove that the undo has ended, so the flag is awaited as well before
  // the redo starts.
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  redo();
  await press('원복');
  expect(entity()).toEqual(['#고객번호', '고객명']);
  await expect.element(page.getByRole('button', { name: '속성 수정 반영 (1건)' })).toBeEnabled();
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  // 원복 can be undone like an edit: the correction is back, and the step counts as applied again.
  undo();
  await expect.element(page.getByRole('button', { name: '적용 완료' })).toBeVisible();
  // The list is compared as a whole, so it also shows that undo, redo and making the plan again
  // tell the user nothing.
  expect(said).toEqual([
    '2개 행을 업로드했습니다.',
    '비교 완료: 변경 1건, 오류 1건',
    '적용 완료: 성공 1건',
    '원복이 완료되었습니다.',
  ]);
});

test('a file that has nothing left to change can be confirmed when it was compared again', async () => {
  give('테이블물리명,속성물리명,속성논리명\nTB_CUST,CUST_NM,성명');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  await press('속성 수정 반영 (1건)');
  await expect.poll(entity).toEqual(['#고객번호', '성명']);
  await press('이전 단계');
  // The model already has 성명, so this comparison finds no change. It outdates the earlier
  // application, which leaves the button open at 0건 instead of 적용 완료; pressing it runs the step
  // with nothing to do and clears the mark.
  await press('비교 실행 및 다음 단계');
  await expect.element(page.getByLabelText('다시 실행 필요')).toBeVisible();
  await press('속성 수정 반영 (0건)');
  await expect.element(page.getByLabelText('다시 실행 필요')).not.toBeInTheDocument();
});

test('a refused file leaves nothing to compare', async () => {
  give('엔터티물리명,속성물리명,설명\nTB_CUST,CUST_NM,이름');
  await press('업로드');
  await expect.element(page.getByText('CSV 업로드 완료')).toBeVisible();
  // Without this correction there is nothing to compare for. 자동 매핑 then finds the column by its
  // name and turns the correction on again.
  await page.getByRole('checkbox', { name: '설명 수정' }).click();
  await expect.element(page.getByRole('button', { name: '비교 실행 및 다음 단계' })).toBeDisabled();
  await press('설명 자동 매핑');
  await expect.element(page.getByRole('button', { name: '비교 실행 및 다음 단계' })).toBeEnabled();
  // A required column is missing. The refusal also drops the file that was accepted before, so
  // comparing is barred again.
  give('이름\n고객');
  await press('업로드');
  await expect.element(page.getByText('CSV 업로드 완료')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: '비교 실행 및 다음 단계' })).toBeDisabled();
  expect(said.at(-1)).toMatch(/^업로드 오류: 필수 컬럼 "엔터티물리명"이 없습니다/);
  // Another model comes on show while the file is read. The message then has to name the model it
  // is about, hence the pattern with a name and a colon in front.
  give('이름\n고객', () => store.dispatch(commonActions.setModelInfo(buildModel({}, [], { key: 'other' }))));
  await press('업로드');
  await expect.poll(() => said.at(-1)).toMatch(/^[^:]+: 업로드 오류: 필수 컬럼/);
});

test('a file that was applied before warns of the keys that have followed their identifiers since', async () => {
  const names = { '고객:TB_CUST': ['#고객번호:CUST_NO'], '주문:TB_ORD': ['#주문번호:ORD_NO'] };
  store.dispatch(commonActions.setModelInfo(buildNamed(names, [['고객:TB_CUST', '주문:TB_ORD', 'NR']])));
  // The empty type of the foreign key in TB_ORD matches the model at first, so one change is
  // found. Applying it gives that key the type CHAR too, and when the same file is compared again
  // its empty cell differs, which brings the warning.
  give('테이블물리명,속성물리명,데이터타입\nTB_CUST,CUST_NO,CHAR\nTB_ORD,CUST_NO,');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  const warning = page.getByText(/^외래키 1건이 식별자의 타입이 아니라/);
  await expect.element(page.getByRole('button', { name: '속성 수정 반영 (1건)' })).toBeEnabled();
  await expect.element(warning).not.toBeInTheDocument();
  await press('속성 수정 반영 (1건)');
  await press('이전 단계');
  await press('비교 실행 및 다음 단계');
  await expect.element(warning).toBeVisible();
  expect(said).toContain('적용 완료: 성공 1건, 함께 바뀐 외래키 타입 1건');
});

test('after a restart a file has only left what it could not do, or what was undone, and takes back no later edits', async () => {
  const names = {
    '고객:TB_CUST': ['#고객번호:CUST_NO', '고객명:CUST_NM'],
    '주문:TB_ORD': ['#주문번호:ORD_NO'],
  };
  const model = buildNamed(names, [['고객:TB_CUST', '주문:TB_ORD', 'NR']]);
  store.dispatch(commonActions.setModelInfo(model));
  // Two rows can be applied, the third has nothing to change, and the fourth names ORD_ID, which
  // TB_ORD doesn't have yet.
  give(
    '테이블물리명,속성물리명,데이터타입,설명\nTB_CUST,CUST_NO,CHAR,\nTB_CUST,CUST_NM,,이름\nTB_ORD,CUST_NO,,\nTB_ORD,ORD_ID,,순번',
  );
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  const open = (count: number) => page.getByRole('button', { name: `속성 수정 반영 (${count}건)` });
  const done = page.getByRole('button', { name: '적용 완료' });
  await expect.element(open(2)).toBeEnabled();
  // Edited by hand after the comparison, so this row isn't corrected at the first go and is the
  // one left after the restart.
  updateAttribute(model.nodes[0].id, model.attrs[0].items[1].id, { description: '손으로' });
  await open(2).click();
  await expect.element(done).toBeVisible();
  batchPlans.set({});
  await open(1).click();
  await expect.element(done).toBeVisible();
  // The type of the foreign key has followed its identifier meanwhile, yet its row with the empty
  // type must stay 유지 and not take that back.
  batchPlans.set({});
  await expect.element(page.getByRole('row', { name: /TB_ORD CUST_NO/ })).toHaveTextContent(/유지/);
  await expect.element(done).toBeDisabled();
  undo();
  await expect.element(open(1)).toBeEnabled();
  await expect.poll(() => isUndoRedoInProgress.current).toBe(false);
  redo();
  await expect.element(done).toBeDisabled();
  // The file has no type for CUST_NM, and this later edit must survive the plan that is made next.
  updateAttribute(model.nodes[0].id, model.attrs[0].items[1].id, { dataType: 'CLOB' });
  batchPlans.set({});
  await expect.element(page.getByRole('row', { name: /CUST_NM/ })).toHaveTextContent(/유지/);
  await expect.element(done).toBeDisabled();
  // Now the fourth row finds its attribute. The plan is made again without a restart, because the
  // attributes of the model have changed.
  updateAttribute(model.nodes[1].id, model.attrs[1].items[0].id, { physicalName: 'ORD_ID' });
  await expect.element(open(1)).toBeEnabled();
});

test('keys of an attribute that leaves its key stay behind, and the user is told so', async () => {
  const names = { '고객:TB_CUST': ['#고객번호:CUST_NO', '#지점:BR_NO'], '주문:TB_ORD': ['#주문번호:ORD_NO'] };
  store.dispatch(commonActions.setModelInfo(buildNamed(names, [['고객:TB_CUST', '주문:TB_ORD', 'NR']])));
  give('테이블물리명,속성물리명,PK여부\nTB_CUST,BR_NO,N');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  await expect.element(page.getByText(/외래키는 일반 속성으로 남습니다/)).toBeVisible();
  await press('속성 수정 반영 (1건)');
  await expect.poll(() => said.at(-1)).toBe('적용 완료: 성공 1건, 일반 속성으로 남은 외래키 1개');
  // 지점 is still in TB_ORD although BR_NO has left the key of TB_CUST.
  expect(rowsOf(activeModel(), '주문:TB_ORD')).toEqual(['#주문번호', '*고객번호', '*지점']);
});

test('the names of an attribute stay in view while its changes are scrolled through', async () => {
  give('테이블물리명,속성물리명,속성논리명,데이터타입,기본값,설명\nTB_CUST,CUST_NM,성명,CHAR,없음,이름');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  const name = page.getByText('CUST_NM');
  await expect.element(name).toBeVisible();
  const table = page.getByRole('group', { name: '변경 계획 목록' }).element();
  // The browser limits this to the room there is, so the next line makes sure that the table
  // really was scrolled.
  table.scrollLeft = 500;
  expect(table.scrollLeft).toBeGreaterThan(200);
  const { left, top } = name.element().getBoundingClientRect();
  // The name must be the topmost element at its own place: neither scrolled away nor covered by
  // the cells that move past it.
  expect(document.elementFromPoint(left + 20, top + 10)).toBe(name.element());
});

test('원복 names the models that are closed, and can be done for them later', async () => {
  const names = { '고객:TB_CUST': ['#고객번호:CUST_NO', '고객명:CUST_NM'] };
  const [sales, copy] = ['판매', '사본'].map((modelName) =>
    buildNamed(names, [], { key: modelName, modelName, mdlrmdlId: modelName, projectNm: '영업' }),
  );
  // The model set last is the one on show, here 판매.
  for (const model of [copy, sales]) store.dispatch(commonActions.setModelInfo(model));
  await page.getByText('현재 프로젝트').click();
  give('모델명,테이블물리명,속성물리명,설명\n판매,TB_CUST,CUST_NM,가\n사본,TB_CUST,CUST_NM,나');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  await press('속성 수정 반영 (2건)');
  // Taken after the corrections were applied, so that the model comes back with them and 원복 has
  // something left to do.
  const closed = store.getState().base.common.multiModelData.사본;
  store.dispatch(commonActions.closeModels(['사본']));
  await press('원복');
  expect(said.at(-1)).toBe(
    "다른 모델은 원복했습니다. '사본' 모델은 닫혀 있어 원복하지 못했습니다. 모델을 열고 다시 원복해주세요.",
  );
  store.dispatch(commonActions.addMultiModelData(closed));
  await press('원복');
  expect(said.at(-1)).toBe('원복이 완료되었습니다.');
});

test('a plan names its model so that it is told apart from others of that name', async () => {
  const names = { '고객:TB_CUST': ['#고객번호:CUST_NO', '고객명:CUST_NM'] };
  // Both models are called 판매, and their source file is what tells them apart in the title.
  for (const key of ['old', 'new']) {
    const fields = { key, modelName: '판매', sourceFileName: `판매_${key}` };
    store.dispatch(commonActions.setModelInfo(buildNamed(names, [], fields)));
  }
  give('테이블물리명,속성물리명,설명\nTB_CUST,CUST_NM,가');
  await press('업로드');
  await press('비교 실행 및 다음 단계');
  await expect.element(page.getByRole('button', { name: '속성 수정 반영 (1건)' })).toBeEnabled();
  await expect.element(page.getByTitle('판매 (판매_new)').first()).toBeVisible();
});
