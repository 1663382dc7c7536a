/*
 * Drives two windows in a browser page, one that surveys the rows of a CSV file and one that puts
 * the figures found onto attributes of a model, and checks messages, visible text and store state.
 * Tests start from emptied row storage and one model with two tables. Files come in through a
 * replaced click on the file input, and a shared helper carries a small customer file through to a
 * finished survey. Where a test needs a state that is awkward to reach by hand, such as older
 * records or changed totals, it writes a workflow step straight into the store while the window is
 * closed or open.
 */
import type { ComponentType } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { activeModel, listModels, store } from '@/core/state/store';
import { tarloweDB } from '@/core/storage/keyValueStore';
import { editModel } from '@/editing/editModel';
import { buildNamed } from '../../../test/buildNamed';
import { renderInStore } from '../../../test/renderInStore';
import { openTab, press, said, startAfresh } from '../../../test/windowUnderTest';
import QualityApplyDialog from './QualityApplyDialog';
import QualityInspectionDialog from './QualityInspectionDialog';
import { QUALITY_RESULT_CSV_HEADERS } from './results/resultCsv';

/**
 * Both tables have a CUST_NM, so a figure can be moved from one to the other. The key is also the
 * one under which the workflow steps are looked up, and GRADE stands at index 2 of the first
 * table.
 */
const shop = buildNamed(
  {
    '고객:TB_CUST': ['고객번호:CUST_NO', '고객명:CUST_NM', '등급:GRADE'],
    '주문:TB_ORD': ['주문자명:CUST_NM'],
  },
  [],
  { key: 'shop', modelName: '판매' },
);
/**
 * Four rows in which CUST_NM is empty once and blank once. The null count is therefore 1, while
 * the share of empty values is 2 of 4, or 0.5.
 */
const CUSTOMERS = 'CUST_NO,CUST_NM,GRADE\nC1,김하나,01\nC2,이둘,01\nC3,,02\nC4,"   ",02\n';

/**
 * One list per table, in model order, with undefined for an attribute that has no result. The
 * default is evaluated at every call, so it reads the model as it is then.
 */
const qualityOf = (model = activeModel()) =>
  model.attrs.map(({ items }) => items.map(({ qualityResult }) => qualityResult?.emptyRatio));

// Clearing the storage is awaited, so rows kept by an earlier test are gone before a window can
// list them.
beforeEach(async () => {
  startAfresh();
  await tarloweDB.clear();
  store.dispatch(commonActions.setModelInfo(shop));
});

/**
 * Hands back what the rendering returns, so that a test can unmount the window and open it or
 * another one on the same store.
 */
const open = (Window: ComponentType<{ isOpen: boolean; onClose: () => void }>) =>
  renderInStore(<Window isOpen onClose={() => {}} />);

/** Chooses a file as soon as the page asks for one. */
async function choose(name: string, content: BlobPart, button = '파일 선택', lastModified?: number) {
  // The replacement has to be in place before the button is pressed, and it serves one click. A
  // script can't build a FileList directly, so a DataTransfer supplies it, and setting `files`
  // fires no event, so the change is dispatched by hand.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(function (this: HTMLInputElement) {
    const files = new DataTransfer();
    files.items.add(new File([content], name, { lastModified }));
    this.files = files.files;
    this.dispatchEvent(new Event('change'));
  });
  await press(button);
}

/**
 * Takes the first option that is offered for the typed name, so the wanted table has to head the
 * list.
 */
async function chooseCustomers() {
  await page.getByRole('combobox', { name: '테이블 선택' }).fill('TB_CUST');
  await page.getByRole('option').first().click();
}

/**
 * Ends with a finished survey that is not yet in the model. The 24 results are 3 columns by 8
 * rules, the 4 common ones and the 4 for strings, so the columns have to be taken as strings.
 */
async function surveyCustomers() {
  await choose('TB_CUST.csv', CUSTOMERS);
  // The row count shows that reading is over; choosing the table and running come after it.
  await expect.element(page.getByText('4건', { exact: true })).toBeVisible();
  await chooseCustomers();
  await press('전체 실행');
  await expect.element(page.getByText('조사 완료: 4행, 24개 결과')).toBeVisible();
}

test('a file is surveyed, and its table shows how empty it is, in a step of its own', async () => {
  await open(QualityInspectionDialog);
  await surveyCustomers();
  // An edit between the survey and its application. It gives the history an earlier step, which
  // the single undo below must leave alone.
  editModel(({ nodes: [first, ...others] }) => ({
    nodes: [{ ...first, position: { x: 900, y: 0 } }, ...others],
  }));
  await press('모델에 반영');
  expect(said.at(-1)).toBe('품질조사 결과가 모델에 반영되었습니다. (3개 속성)');
  expect(qualityOf()).toEqual([[0, 0.5, 0], [undefined]]);
  // Only the empty name of C3 counts as null here; the blank one of C4 enters the ratio of 0.5 but
  // not this total.
  expect(activeModel().attrs[0].qualitySummary).toMatchObject({ totalAttributes: 3, totalNullCount: 1 });
  undo();
  expect(qualityOf().flat().some(Boolean)).toBe(false);
  // The move made before the results were applied is still there, so the results were a step of
  // their own.
  expect(activeModel().nodes[0].position.x).toBe(900);
});

test('after a restart the results are there, and only to read the file anew it has to be chosen again', async () => {
  const window = await open(QualityInspectionDialog);
  await surveyCustomers();
  await window.unmount();
  const map = 'qualityInspectionWorkflow';
  // The round trip through JSON keeps what a stored record can hold. A File object would not
  // survive it, which is why the file has to be chosen again after a restart.
  const records = JSON.parse(JSON.stringify(store.getState().base.daExtension[map]));
  store.dispatch(workflowActions.resetWorkflows());
  store.dispatch(workflowActions.restoreRecords({ map, records }));
  await open(QualityInspectionDialog);
  await openTab('3. 조사실행');
  // The name is right but the content is not, so the file is refused and the restored results stay
  // as they were.
  await choose('TB_CUST.csv', 'CUST_NO\n', '다시 실행');
  await expect.poll(() => said.at(-1)).toMatch("조사하던 'TB_CUST.csv' 파일이 아니거나");
  expect(store.getState().base.daExtension[map].shop.step3).toEqual(records.shop.step3);
  // The same content with the modification time from the record is accepted as the surveyed file.
  // Without the last argument the new File would carry the current time.
  await choose('TB_CUST.csv', CUSTOMERS, '다시 실행', records.shop.step1.csvFile.lastModified);
  await expect.element(page.getByText('조사 완료: 4행, 24개 결과')).toBeVisible();
  // The completion text reads the same for the old and the new run, so a changed step3 is what
  // proves that the survey ran again.
  await expect.poll(() => store.getState().base.daExtension[map].shop.step3).not.toEqual(records.shop.step3);
});

test('another file brings other columns, and the rows of both can be looked into', async () => {
  await open(QualityInspectionDialog);
  await surveyCustomers();
  await openTab('1. 대상선정');
  await page.getByTitle('파일 제거').click();
  // Switches the mapping to the model off, since the next file has columns that no table of the
  // model has.
  await page.getByRole('checkbox', { name: '모델매핑' }).click();
  await choose('등급.csv', '코드,금액\n가,1\n나,\n');
  await expect.element(page.getByText('2건', { exact: true })).toBeVisible();
  await press('저장');
  await openTab('2. 적용조사규칙');
  await expect.element(page.getByRole('checkbox', { name: '코드 공통조사' })).toBeChecked();
  await expect.element(page.getByText('컬럼: 2개')).toBeVisible();

  await openTab('5. 상세데이터');
  await page.getByRole('tab', { name: 'TB_CUST.csv' }).click();
  await expect.element(page.getByText('3컬럼 4건')).toBeVisible();
  // Finds C3 by its empty name and C1 by its number. Column names and values match whatever their
  // case, and the blank name of C4 is not null, or there would be three rows.
  await page.getByRole('textbox', { name: '조건절' }).fill('CUST_NM is null or cust_no = c1');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('조회결과: 2건')).toBeVisible();
  // A condition that isn't understood is reported and leaves the rows of the last search, still 2,
  // on show.
  await page.getByRole('textbox', { name: '조건절' }).fill("CUST_NO in ('C1')");
  await page.getByRole('button', { name: /^TB_CUST\.csv/ }).click();
  await press('조회');
  await expect.element(page.getByText(/^이해하지 못한 조건: CUST_NO in/)).toBeVisible();
  await expect.element(page.getByText('조회결과: 2건')).toBeVisible();
  // The focus has to leave the condition field and come back to it before the recent searches are
  // expected.
  await page.getByRole('textbox', { name: '그룹핑' }).click();
  await page.getByRole('textbox', { name: '조건절' }).click();
  await expect.element(page.getByText('최근 검색 기록')).toBeVisible();
  await page.getByRole('textbox', { name: '조건절' }).fill('grade = 01');
  await press('조회');
  await expect.element(page.getByText('조회결과: 2건')).toBeVisible();
  await page.getByRole('textbox', { name: '조건절' }).fill('');
  await page.getByRole('textbox', { name: '그룹핑' }).fill('GRADE');
  await page.getByRole('textbox', { name: '집계절' }).fill('count(*)');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('그룹핑 적용됨')).toBeVisible();
  await page.getByRole('tab', { name: '등급.csv' }).click();
  await expect.element(page.getByText('2컬럼 2건')).toBeVisible();
});

// TB_SHIP shares two columns with the customer table and TB_CUST_OLD has the same three, so the
// columns alone can't always tell which table a file belongs to.
test('another file stays with its table and its types, or waits for one that it fits better', async () => {
  const delivery = {
    '배송:TB_SHIP': ['배송번호:SHIP_NO', '고객번호:CUST_NO', '고객명:CUST_NM'],
    '고객보관:TB_CUST_OLD': shop.attrs[0].items.map(({ text, physicalName }) => `${text}:${physicalName}`),
  };
  editModel(({ nodes, attrs }) => {
    const { nodes: more, attrs: moreAttrs } = buildNamed(delivery, []);
    return { nodes: [...nodes, ...more], attrs: [...attrs, ...moreAttrs] };
  });
  await open(QualityInspectionDialog);
  await surveyCustomers();
  await openTab('1. 대상선정');
  const typeOf = (name: string) => page.getByRole('row', { name }).getByTitle(/^클릭하여 유형 변경/);
  // One click turns the type from string to number. The type has to outlast the change of file
  // below, where the columns also come in another order.
  await typeOf('CUST_NO').click();
  await expect.element(typeOf('CUST_NO')).toHaveTextContent('숫자');
  await page.getByTitle('파일 제거').click();
  await choose('고객_2월.csv', 'CUST_NM,CUST_NO,GRADE\n박셋,5,01\n');
  await expect.element(page.getByText('매핑됨: 3개')).toBeVisible();
  await expect.element(typeOf('CUST_NO')).toHaveTextContent('숫자');
  for (const [name, content] of [
    ['배송.csv', 'SHIP_NO,CUST_NO,CUST_NM\nS1,C1,김하나\n'],
    ['고객 보관.csv', CUSTOMERS],
    ['2월.csv', CUSTOMERS],
  ]) {
    // The table is chosen anew in each round, so there is a choice to give up. The first file has
    // the columns of the delivery table, the second bears the name of the archive table, and the
    // third fits two tables equally while its name points to neither. In all three rounds the
    // window asks for a table and saving stays disabled.
    await page.getByTitle('파일 제거').click();
    await chooseCustomers();
    await choose(name, content);
    await expect.element(page.getByText(/^② 테이블을 선택하세요/)).toBeVisible();
    await expect.element(page.getByRole('button', { name: '저장' })).toBeDisabled();
  }
});

// Both files are called a.csv and are 4 bytes long, differing in one digit. Name and size are
// therefore not enough to tell kept rows apart.
test('the rows of a file stay when another one of the same name and size is read', async () => {
  await open(QualityInspectionDialog);
  await choose('a.csv', 'k\n1\n');
  await expect.element(page.getByText('1건', { exact: true })).toBeVisible();
  await page.getByTitle('파일 제거').click();
  await choose('a.csv', 'k\n2\n');
  await expect.element(page.getByText('1건', { exact: true })).toBeVisible();
  await openTab('5. 상세데이터');
  // `nth` counts from 0, so this is the second tab of that name.
  await expect.element(page.getByRole('tab', { name: 'a.csv' }).nth(1)).toBeVisible();
});

test('rows that gave way to those of other files are there again once their survey is saved', async () => {
  await open(QualityInspectionDialog);
  await surveyCustomers();
  // Stands for rows that were dropped to make room. The window still has the file, and saving the
  // first step has to write its rows again.
  await tarloweDB.clear();
  await openTab('1. 대상선정');
  await press('저장');
  await openTab('5. 상세데이터');
  await expect.element(page.getByText('3컬럼 4건')).toBeVisible();
});

test('what was looked for in one survey hides nothing of the next', async () => {
  await open(QualityInspectionDialog);
  await surveyCustomers();
  await openTab('4. 결과요약');
  // The string columns have no result for negative numbers, so this filter leaves nothing of the
  // 24 results.
  await page.getByTitle('음수값: 0개 컬럼 (100%)').click();
  await expect.element(page.getByText('(총 0건)')).toBeVisible();
  await openTab('3. 조사실행');
  await press('다시 실행');
  await press('저장');
  await openTab('4. 결과요약');
  await expect.element(page.getByText('(총 24건)')).toBeVisible();
  await expect.element(page.getByRole('img', { name: '다시 실행 필요' })).not.toBeInTheDocument();

  // Neither does what is looked for while the next one is at work.
  await page.getByTitle('음수값: 0개 컬럼 (100%)').click();
  await expect.element(page.getByText('(총 0건)')).toBeVisible();
  const place = { workflow: 'qualityInspectionWorkflow', modelKey: 'shop' } as const;
  const { step3 = {} } = store.getState().base.daExtension[place.workflow].shop;
  // Stores the same result once more while the summary is open. That counts as a new survey, so
  // the filter has to go without a change of tab.
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step3', result: step3 }));
  await expect.element(page.getByText('(총 24건)')).toBeVisible();
});

test('results that were read from a file before an update are still on show', async () => {
  await open(QualityInspectionDialog);
  await surveyCustomers();
  // Written straight into the store in the form of an older record. Its list of results is empty,
  // so the file name is what shows that it was taken up.
  const result = { dataSource: 'csv', uploaded: { fileName: '지난달.csv', results: [] } };
  const place = { workflow: 'qualityInspectionWorkflow', modelKey: 'shop' } as const;
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step4', result }));
  await openTab('4. 결과요약');
  await expect.element(page.getByText('지난달.csv')).toBeVisible();
});

test.each([
  ['품질.txt', CUSTOMERS, 'CSV 파일만 업로드 가능합니다.'],
  ['a.csv', '', 'CSV 파일이 비어있습니다.'],
  ['a.csv', new Uint8Array([0xc7, 0xd1]), 'CSV 파일 파싱 중 오류가 발생했습니다. 인코딩을 확인해주세요.'],
  ['a.csv', `a\n${'b\n'.repeat(20)}"c`, '22번째 줄에서 시작한 따옴표가 닫히지 않았습니다.'],
])('the user is told what is wrong with %s', async (name, content, message) => {
  await open(QualityInspectionDialog);
  await choose(name, content);
  await expect.poll(() => said).toEqual([message]);
});

test('letters that do not fit the encoding are told of, however far down they stand', async () => {
  await open(QualityInspectionDialog);
  // 20,000 lines of 8 bytes put the two bad bytes behind some 160,000 good ones, so a check of the
  // beginning alone would miss them.
  const rows = new TextEncoder().encode(`a\n${'1234567\n'.repeat(20_000)}`);
  await choose('b.csv', new Uint8Array([...rows, 0xc7, 0xd1]));
  await expect.poll(() => said.at(-1)).toContain('깨진 글자가 있습니다.');
});

test('a file that can not be read yet is read as soon as its encoding is chosen', async () => {
  await open(QualityInspectionDialog);
  await choose('고객.csv', new Uint8Array([0xb0, 0xa1, 0x0a, 0xc7, 0xd1]));
  await expect.poll(() => said).toHaveLength(1);
  // The file is not chosen again here; the change of encoding alone has to read the one that
  // failed. Its two lines become a header and one row.
  await page.getByText('UTF-8', { exact: true }).click();
  await page.getByRole('option', { name: 'CP949' }).click();
  await expect.poll(() => said.at(-1)).toBe('CSV 파일 로드 완료: 1개 컬럼, 1건, 0.0KB [CP949]');
  await page.getByRole('checkbox', { name: '모델매핑' }).click();
  await expect.element(page.getByRole('row', { name: '가' }).getByText('한')).toBeVisible();
  // Without a header the first line becomes a row as well, so 1 row turns into 2. The setting
  // stays off for the files below, whose single line is then a row.
  await page.getByRole('checkbox', { name: '헤더있음' }).click();
  await expect.element(page.getByText('2건', { exact: true })).toBeVisible();

  // A file that says itself that it is in another one changes nothing for those after it.
  for (const [content, encoding] of [
    ['\uFEFF한\n', 'UTF-8'],
    [new Uint8Array([0xc7, 0xd1]), 'CP949'],
  ] as const) {
    await page.getByTitle('파일 제거').click();
    await choose(`${encoding}.csv`, content);
    await expect.poll(() => said.at(-1)).toContain(`[${encoding}]`);
    await expect.element(page.getByRole('row').getByText('한')).toBeVisible();
  }
});

test('figures go where the user wants them, and are those of the last survey', async () => {
  const survey = await open(QualityInspectionDialog);
  await surveyCustomers();
  await survey.unmount();
  await open(QualityApplyDialog);
  await press(/TB_CUST - 판매/);
  await openTab('2. 모델 매핑');
  const row = page.getByRole('row', { name: 'CUST_NM' });
  // Takes CUST_NM off its automatic target and points it to the attribute of the same name in the
  // order table.
  await row.getByTitle('매핑 제거').click();
  await row.getByTitle('수동 매핑 추가').click();
  await page.getByRole('combobox', { name: 'CUST_NM 대상 엔터티' }).fill('주문');
  await page.getByRole('option').first().click();
  await page.getByRole('combobox', { name: 'CUST_NM 대상 속성' }).click();
  await page.getByRole('option').first().click();
  await press('저장');

  const place = { workflow: 'qualityInspectionWorkflow', modelKey: 'shop' } as const;
  const step3 = store.getState().base.daExtension.qualityInspectionWorkflow.shop.step3 as unknown as {
    results: { totalCount: number }[];
  };
  // Doubles the total after the mapping was saved. The 2 empty names then make 2 / 8 = 0.25
  // instead of 0.5, which shows that the figures come from the latest survey and not from the time
  // of mapping.
  const results = step3.results.map((result) => ({ ...result, totalCount: 8 }));
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step3', result: { ...step3, results } }));

  await openTab('3. 모델 반영');
  await press('3개 속성에 품질결과 반영');
  await expect.poll(() => said.at(-1)).toBe('3개 속성에 품질결과가 반영되었습니다.');
  expect(qualityOf()).toEqual([[0, undefined, 0], [0.25]]);
  await expect.element(page.getByText(/^반영 완료/)).toBeVisible();
  // A survey that is stored anew, even with equal content, makes the note about the finished
  // application outdated.
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step3', result: { ...step3, results } }));
  await expect.element(page.getByText(/^반영 완료/)).not.toBeInTheDocument();
});

test('what was decided for the results in one file leaves the next one to the model that it names', async () => {
  // Setting the shop model last makes it the active one again, with the second model still in the
  // list.
  store.dispatch(commonActions.setModelInfo({ ...shop, key: 'buying', modelName: '구매' }));
  store.dispatch(commonActions.setModelInfo(shop));
  // Puts results into the store as if they had been read from a file. The step stays under the
  // shop model even when the results name the other one.
  const chooseFile = (modelName: string, resultValue: string) => {
    const found = { modelName, tableName: 'TB_CUST', columnName: 'GRADE', columnType: 'date' };
    const inspectionResults = [{ ...found, ruleCode: 'cmm2', resultValue, totalCount: 4 }];
    const place = { workflow: 'qualityApplyWorkflow', modelKey: 'shop', step: 'step1' } as const;
    store.dispatch(workflowActions.storeStep({ ...place, result: { dataSource: 'csv', inspectionResults } }));
  };
  chooseFile('판매', '1');
  await open(QualityApplyDialog);
  for (const modelName of ['판매', '구매']) {
    // The second file arrives while the window is open and differs in model name and null count.
    // The mapping saved in the first round has the same table and column, but must not draw these
    // figures to the first model.
    if (modelName === '구매') chooseFile(modelName, '2');
    await openTab('2. 모델 매핑');
    await press('저장');
    await openTab('3. 모델 반영');
    await press('1개 속성에 품질결과 반영');
  }
  // Two rounds with a message for saving and one for applying each.
  await expect.poll(() => said).toHaveLength(4);
  // GRADE has 1 null of 4 in one model and 2 of 4 in the other, so neither round may overwrite the
  // other's figure.
  expect(listModels().map((model) => qualityOf(model)[0][2])).toEqual([0.25, 0.5]);
});

test('a column that was taken out of the results in a file before an update stays out', async () => {
  const column = { modelName: '판매', tableName: 'TB_CUST', columnName: 'GRADE', columnType: 'date' };
  const found = { ...column, ruleCode: 'cmm2', ruleName: '널값', resultValue: '1', totalCount: 4 };
  // A removal is kept as a mapping without a target. It names no model, so it has to be recognised
  // by table and column, or GRADE would be matched automatically again.
  const taken = { sourceTable: 'TB_CUST', sourceColumn: 'GRADE', matchType: 'manual', reason: '사용자 제거' };
  const place = { workflow: 'qualityApplyWorkflow', modelKey: 'shop' } as const;
  const imported = { dataSource: 'csv', inspectionResults: [found] };
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step1', result: imported }));
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step2', result: { mappings: [taken] } }));
  await open(QualityApplyDialog);
  await openTab('2. 모델 매핑');
  await expect.element(page.getByText('사용자 제거')).toBeVisible();
});

test('a saved mapping outlives that there is nothing to map to', async () => {
  const survey = await open(QualityInspectionDialog);
  await surveyCustomers();
  await survey.unmount();
  await open(QualityApplyDialog);
  await press(/TB_CUST - 판매/);
  await openTab('2. 모델 매핑');
  await press('저장');
  const saved = () => store.getState().base.daExtension.qualityApplyWorkflow.shop.step2;
  await expect.poll(() => saved()?.completed).toBe(true);
  const before = saved();
  // Same key but no tables, so the workflow still belongs to this model while there is nothing
  // left to map to.
  store.dispatch(commonActions.setModelInfo({ ...shop, nodes: [], attrs: [] }));
  await press('자동 매핑');
  expect(said.at(-1)).toBe('모델 정보가 없습니다. 모델을 먼저 열어주세요.');
  // Compares by identity: the step must not even be stored again with equal content.
  expect(saved()).toBe(before);
});

test('results that are read from a file go to the model they were chosen for, and are told of by its name', async () => {
  const header = QUALITY_RESULT_CSV_HEADERS.join();
  const row = QUALITY_RESULT_CSV_HEADERS.map(() => '1').join();
  let letRead = () => {};
  // Holds the reading back until `letRead` is called, so that the model can be switched in the
  // middle of it. The bytes are then read through a Response, which goes round the replaced
  // method.
  const read = vi.spyOn(File.prototype, 'arrayBuffer').mockImplementationOnce(async function (this: File) {
    await new Promise<void>((resolve) => {
      letRead = resolve;
    });
    return new Response(this).arrayBuffer();
  });
  await open(QualityApplyDialog);
  await page.getByRole('radio', { name: 'CSV 파일 업로드' }).click();
  await choose('결과.csv', `${header}\n${row}\n`, 'CSV 파일 선택');
  await expect.element(page.getByText('파일 분석 중...')).toBeVisible();
  // `letRead` does nothing until the reading has begun, so letting it go any earlier would leave
  // the promise open for good.
  await expect.poll(() => read.mock.calls).toHaveLength(1);
  store.dispatch(commonActions.setModelInfo({ ...shop, key: 'copy', modelName: '복제' }));
  letRead();
  await expect.poll(() => said.at(-1)).toBe('판매: 1개의 조사결과를 가져왔습니다.');
  const { shop: own, copy } = store.getState().base.daExtension.qualityApplyWorkflow;
  // The results belong to the model that was active when the file was chosen; the one opened
  // meanwhile gets no first step.
  expect([own.step1?.dataSource, copy?.step1]).toEqual(['csv', undefined]);
});

test('a summary is not done as long as its file could not be read', async () => {
  await open(QualityInspectionDialog);
  await page.getByRole('tab', { name: '4. 결과요약' }).click();
  await page.getByRole('radio', { name: 'CSV 파일 업로드' }).click();
  // The header has none of the expected columns, so validation fails and the step must not bear
  // the mark of completion. The proper file after it shows that the mark does come.
  await choose('결과.csv', '이름\n1\n');
  await expect.element(page.getByText(/^CSV 검증 실패/)).toBeVisible();
  await expect.element(page.getByRole('img', { name: '완료' })).not.toBeInTheDocument();
  const header = QUALITY_RESULT_CSV_HEADERS.join();
  await choose('결과.csv', `${header}\n${QUALITY_RESULT_CSV_HEADERS.map(() => '1').join()}\n`);
  await expect.element(page.getByRole('img', { name: '완료' })).toBeInTheDocument();
});
