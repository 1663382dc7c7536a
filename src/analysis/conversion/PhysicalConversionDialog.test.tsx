import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { signInWithId } from '@/account/session/signIn';
import { historyManager } from '@/core/history/historyManager';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { editModel } from '@/editing/editModel';
import type { ModelRecord } from '@/model/records/model';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { buildNamed } from '../../../test/buildNamed';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import { listColumns, listTables } from './convertNames';
import PhysicalConversionDialog from './PhysicalConversionDialog';

/**
 * 성별코드 is the one name that starts with a physical name, which lets the tests tell a kept name
 * from a written one.
 */
const model = buildNamed({ 고객: ['#고객번호', '성별코드:GNDR_CD'], 주문: ['#주문번호'] }, [], {
  key: 'shop',
  modelConfig: { tableName: 'tableName_option2', columnName: 'columnName_option2' },
});
let said: string[];
let backend: StandInBackend;
/**
 * Exact, so that a button whose name merely contains the text isn't pressed.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Matches a part of the row's name, which is made of the texts in its cells. A logical name is
 * therefore enough to find its row.
 */
const row = (name: string) => page.getByRole('row', { name });
/**
 * Searches inside the window for one name only, since the table behind it has rows with the same
 * texts. It finds rows of words as well as of data types.
 */
const word = (name: string) => page.getByRole('dialog', { name: '개별 전환' }).getByRole('row', { name });
const openTab = (name: string) => page.getByRole('tab', { name }).click();
/**
 * Tables come first, then columns: 고객, 주문, 고객번호, 성별코드, 주문번호. So slice(0, 2) gives the tables and
 * slice(2) the columns.
 */
const names = () =>
  [...listTables(activeModel()), ...listColumns(activeModel())].map(({ physicalName }) => physicalName);
/**
 * onClose does nothing, so the window stays after writing and a test can go on in it.
 */
const open = () => renderInStore(<PhysicalConversionDialog isOpen onClose={() => {}} />);

beforeEach(async () => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  // Has to stand before the sign-in, which is the first to send a request.
  backend = standInBackend();
  await signInWithId('user1', 'user1');
  // The reset comes before the model is set, as it would wipe the model otherwise.
  store.dispatch(commonActions.resetState());
  store.dispatch(commonActions.setModelInfo(model));
  historyManager.histories.clear();
  said = hearMessages();
});

test('names of both tabs enter the model in one step, as far as the standard knows them', async () => {
  await open();
  await expect.element(page.getByRole('status')).toHaveTextContent('단어사전 12건, 도메인그룹 4건');
  await press('일괄전환');
  // Takes the tick from 주문, whose result is then left out although its conversion worked.
  await page.getByRole('checkbox', { name: '주문 변경여부' }).click();
  await openTab('컬럼명 전환');
  await press('일괄전환');
  await expect.element(row('고객번호')).toHaveTextContent('CUST_NO / 번호 / VARCHAR(20)');
  await expect.element(row('성별코드')).toHaveTextContent('전환실패');
  await press('반영');
  // In order: 고객 is written, 주문 was unticked, 고객번호 is written, 성별코드 keeps its name because its
  // conversion failed, and 주문번호 is written. That makes the three names of the message.
  expect(names()).toEqual(['CUST', '', 'CUST_NO', 'GNDR_CD', 'ORD_NO']);
  // The same results once more change nothing, so there is a message but no second entry in the
  // history.
  await press('반영');
  expect(said).toEqual(['3개의 물리명을 반영했습니다.', '바뀐 물리명이 없습니다.']);
  expect(historyManager.get('shop')?.past.map(({ action }) => action)).toEqual(['물리 전환']);
  // A single undo takes back the names of both tabs.
  undo();
  expect(names()).toEqual(['', '', '', 'GNDR_CD', '']);
});

test('the tick above a table leaves the rows alone that a search hides', async () => {
  await open();
  const tick = (name: string) => page.getByRole('checkbox', { name: `${name} 변경여부` });
  await page.getByRole('textbox', { name: '검색' }).fill('주문');
  await expect.element(row('고객')).not.toBeInTheDocument();
  // With only 주문 on show, the tick in the header takes away that one tick. 고객 keeps its own, which
  // shows once the search is empty again.
  await page.getByRole('checkbox', { name: '변경여부 전체 선택' }).click();
  await page.getByRole('textbox', { name: '검색' }).fill('');
  await expect.element(tick('고객')).toBeChecked();
  await expect.element(tick('주문')).not.toBeChecked();
});

test('a result is of no use to a renamed table, another model or another rule', async () => {
  await open();
  await expect.element(page.getByRole('status')).toHaveTextContent('12건');
  await press('일괄전환');
  await expect.element(row('고객')).toHaveTextContent('전환성공');
  // The same tables under another key: results belong to the model they were worked out for.
  store.dispatch(commonActions.setModelInfo({ ...model, key: 'copy' }));
  await expect.element(row('고객')).not.toHaveTextContent('전환성공');
  const [customer, ...others] = model.nodes;
  const renamed = { ...customer, data: { ...customer.data, entityName: '회원' } } as typeof customer;
  // Back under the first key the results are there again, except for the table that has another
  // logical name by now.
  store.dispatch(commonActions.setModelInfo({ ...model, nodes: [renamed, ...others] }));
  await expect.element(row('주문')).toHaveTextContent('전환성공');
  await expect.element(row('회원')).not.toHaveTextContent('전환성공');
  const tableNameSettings = { tableNamePrefix: 'TB_' };
  // A new prefix changes the rule for tables, and with it every result that a run made under the
  // old one.
  editModel((now) => ({ ...now, modelConfig: { ...now.modelConfig, tableNameSettings } }));
  await expect.element(row('주문')).not.toHaveTextContent('전환성공');
});

test('a name typed since its conversion stays, and a replaced one is counted', async () => {
  await open();
  await expect.element(page.getByRole('status')).toHaveTextContent('12건');
  await press('일괄전환');
  await expect.element(row('고객')).toHaveTextContent('전환성공');
  const rename = (physicalName: string) => (model: ModelRecord) => ({
    ...model,
    nodes: model.nodes.map((node) => ({ ...node, data: { ...node.data, physicalName } }) as typeof node),
  });
  // Gives both tables the same physical name after their conversion, which makes their results
  // outdated.
  editModel(rename('TYPED'));
  await expect.element(row('고객')).not.toHaveTextContent('전환성공');
  // Outdated results aren't written, so the typed names stay until a new run has converted them
  // again.
  await press('반영');
  expect(names().slice(0, 2)).toEqual(['TYPED', 'TYPED']);
  await press('일괄전환');
  await press('반영');
  expect(names().slice(0, 2)).toEqual(['CUST', 'ORD']);
  // Both tables had a name before, so both count as replaced.
  expect(said.at(-1)).toBe('2개의 물리명을 반영했습니다. 그중 2개는 있던 물리명을 바꾼 것입니다.');
});

test('logical names taken as they are replace no physical name, unless the user wants it', async () => {
  const target = (name: string) => page.getByRole('checkbox', { name: `${name} 전환대상` });
  await open();
  await openTab('컬럼명 전환');
  // Under the first rule a name is a target even if it has a physical name already.
  await expect.element(target('성별코드')).toBeChecked();
  const setRule = (columnName: string) => editModel((now) => ({ ...now, modelConfig: { columnName } }));
  setRule('columnName_option1');
  await expect.element(page.getByText('컬럼명 규칙: 논리 명칭 그대로 사용')).toBeVisible();
  // Under the rule that takes logical names as they are, a column with a physical name is no
  // target at first, while one without still is.
  await expect.element(target('성별코드')).not.toBeChecked();
  await expect.element(target('고객번호')).toBeChecked();
  await press('일괄전환');
  await press('반영');
  expect(names().slice(2)).toEqual(['고객번호', 'GNDR_CD', '주문번호']);
  await target('성별코드').click();
  // Changing the rule and back shows what lasts: the tick that the user set on 성별코드 stays, while
  // 고객번호, which has a physical name since the run, follows the default and loses its tick.
  setRule('columnName_option2');
  setRule('columnName_option1');
  await expect.element(target('성별코드')).toBeChecked();
  await expect.element(target('고객번호')).not.toBeChecked();
  // This was the last target left, so the next run has nothing to take and asks for a choice.
  await target('성별코드').click();
  await press('일괄전환');
  expect(said.at(-1)).toBe('전환대상을 선택해주세요.');
});

test('a word that the standard lacks is registered on the way, and the name put together stays', async () => {
  await open();
  await expect.element(page.getByRole('status')).toHaveTextContent('12건');
  await openTab('컬럼명 전환');
  await row('성별코드').getByRole('button', { name: '개별전환' }).click();
  await page.getByRole('textbox', { name: '단어분리' }).fill('성별 번호');
  await expect.element(word('성별')).toHaveTextContent('물리명 없음');
  await page.getByRole('textbox', { name: '성별 물리명(약어명)' }).fill('GNDR');
  // Holds the reply back long enough for the next input to be typed while the request is still
  // running.
  backend.disturb('/mdlrmdl/std/wdSave', { delayMs: 2000 });
  await word('성별').getByRole('button', { name: '등록가능' }).click();
  await page.getByRole('textbox', { name: '성별 단어 영문' }).fill('Gender');
  await expect.element(word('성별')).toHaveTextContent('등록됨');
  // The late reply may set the status only; what was typed meanwhile has to stay.
  await expect.element(page.getByRole('textbox', { name: '성별 단어 영문' })).toHaveValue('Gender');
  // With length 20 the name of the new type is one that the group has already. Length 30 gives
  // 번호V30, which is free.
  await page.getByRole('spinbutton', { name: '새 인포타입 길이' }).fill('20');
  await expect.element(page.getByRole('button', { name: '중복' })).toBeVisible();
  await page.getByRole('spinbutton', { name: '새 인포타입 길이' }).fill('30');
  await word('번호V30').getByRole('button', { name: '등록가능' }).click();
  await page.getByRole('checkbox', { name: '번호V30 선택' }).click();
  await press('확인');
  // Changes the rule for columns and then runs over all of them. The result made by hand outlasts
  // both, without the new prefix.
  const columnNameSettings = { columnNamePrefix: 'C_' };
  editModel((now) => ({ ...now, modelConfig: { ...now.modelConfig, columnNameSettings } }));
  await press('일괄전환');
  await expect.element(row('성별코드')).toHaveTextContent('GNDR_NO / 번호 / VARCHAR(30)');
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('단어사전 13건, 도메인그룹 4건, 인포타입 5건');
});

test.each([
  { what: 'an error with a list', trouble: { status: 500, text: '{"wdLst":[]}' } },
  { what: 'a sign-in page', trouble: { text: '<html>' } },
])('$what leaves the words that are there', async ({ trouble }) => {
  // The first opening fills the dictionary in the store. Only the second one meets the trouble, so
  // the words of the first have to remain usable.
  const first = await open();
  await expect.element(page.getByRole('status')).toHaveTextContent('12건');
  await first.unmount();
  backend.disturb('/mdlrmdl/std/wdLst', trouble);
  await open();
  await expect.element(page.getByRole('status')).toHaveTextContent('표준사전 로딩 오류');
  await press('일괄전환');
  await expect.element(row('고객')).toHaveTextContent('전환성공');
});
