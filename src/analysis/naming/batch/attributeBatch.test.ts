/*
 * These tests drive a batch of attribute changes from CSV text to the open models and back: the
 * text is read, its headers are mapped to fields, its rows are compared with the models, the
 * changes are applied and later taken back. The helpers at the top cover the way up to the
 * comparison, and applying and reverting are called on what they return. All of it goes through
 * one shared store, so a test has to open its models before it compares. Edits made between
 * comparing, applying and reverting are what many cases are about.
 */
import { beforeEach, expect, test } from 'vitest';
import { writeCsv } from '@/core/csv/writeCsv';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, listModels, store } from '@/core/state/store';
import { updateAttribute } from '@/editing/attributes';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, rowsOf } from '../../../../test/buildModel';
import { buildNamed } from '../../../../test/buildNamed';
import { faultsOf } from '../../../../test/checkModel';
import { applyAttributeChanges } from './applyAttributeChanges';
import { batchCells, batchHeader, batchRowsOfAll } from './batchColumns';
import { makePlan } from './batchPlans';
import { readCsvFile, uploadIn, validateAttributeCsv } from './batchUpload';
import { compareAttributes } from './compareAttributes';
import { firstSetupFor, type MappingConfig, mapAllByName, NO_SETUP } from './records';
import { isUndone, revertChanges } from './revertChanges';

/**
 * Gives six attributes in two entities: three in 고객, two in 주문, and the 고객번호 that the line carries
 * from 고객 into 주문 as a foreign key. `fields` overrides parts of the record, such as `key` and
 * `modelName`, so that several shops can be open at once.
 */
const shop = (fields?: Partial<ModelRecord>) => {
  const model = buildModel(
    { 고객: ['#고객번호:CUST_NO', '고객명:CUST_NM', '비고:RMK'], 주문: ['#주문번호:ORD_NO', '*금액:AMT'] },
    [['고객', '주문', 'NR']],
    fields,
  );
  // The entities get their physical names here, because the files of most tests find them by
  // TB_CUST and TB_ORD.
  const nodes = model.nodes.map((node) => ({
    ...node,
    data: { ...node.data, physicalName: node.id === '고객' ? 'TB_CUST' : 'TB_ORD' },
  }));
  return { ...model, nodes: nodes as ModelRecord['nodes'] };
};

/**
 * Models are set in reverse order, so the first one given is set last and is the one that
 * `activeModel()` and `updateAttribute` work on. `toReversed` leaves the argument list as it is.
 */
const open = (...models: ModelRecord[]) => {
  for (const model of models.toReversed()) store.dispatch(commonActions.setModelInfo(model));
};

/**
 * Text goes through a Blob to take the same way as a chosen file. The promise rejects where the
 * text can't be parsed, which the test of refused files relies on.
 */
const read = async (text: string) => uploadIn(await readCsvFile(new Blob([text])));

/** The comparison of the open models with a file of these lines. */
async function compare(text: string, change: (config: MappingConfig) => MappingConfig = (config) => config) {
  const upload = await read(text);
  const fieldMappings = mapAllByName(NO_SETUP, upload.columns);
  // `change` gets the setup after the headers have been mapped, so a test can alter the mappings
  // as well as the key fields. The models are read from the store at this moment; later edits
  // don't show in the result.
  return compareAttributes(batchRowsOfAll(listModels()), upload, change({ ...NO_SETUP, fieldMappings }));
}

/**
 * The two columns by which `NO_SETUP` finds an attribute. A file without one of them is refused by
 * the validation.
 */
const KEY = '엔터티물리명,속성물리명';
/**
 * Turns each compared row into one string: its kind, its error if there is one, then the new
 * values in the order of `fieldChanges`. Only undefined parts are dropped, so a value that is
 * emptied leaves a trailing space, as in 'modify '.
 */
const describe = (rows: Awaited<ReturnType<typeof compare>>) =>
  rows.map(({ changeType, fieldChanges, errorMessage }) =>
    [changeType, errorMessage, ...Object.values(fieldChanges).map(({ newValue }) => newValue)]
      .filter((part) => part !== undefined)
      .join(' '),
  );

// The store outlives a test. Without the reset, models of an earlier test would still be in
// `listModels()` and take part in the comparison.
beforeEach(() => store.dispatch(commonActions.resetState()));

test.each([
  ['other names', '사본'],
  ['the same name', '시험 모델'],
])(
  'a downloaded file changes nothing, also where tables have one name and two models have %s',
  async (_, modelName) => {
    const model = shop();
    // Both entities of both models are now called TB, and the second attribute of each is NM, so
    // four attributes answer to TB.NM. Model name and logical entity name have to tell them apart.
    for (const node of model.nodes) Object.assign(node.data, { physicalName: 'TB' });
    for (const { items } of model.attrs) items[1].physicalName = 'NM';
    // Outer spaces, a comma, a line break and quotes have to come through writing and reading
    // unchanged, or the row would show up as modified.
    Object.assign(model.attrs[0].items[1], { description: ' 이름,\r\n"별명" ', dataLength: '20' });
    open(model, { ...model, key: 'second', modelName });
    const file = writeCsv(batchHeader, batchRowsOfAll(listModels()).map(batchCells));
    // The four TB.NM rows must not be reported as duplicates of each other.
    expect(validateAttributeCsv(await read(file), NO_SETUP.keyFields).warnings).toEqual([]);
    const rows = await compare(file);
    expect(new Set(rows.map(({ changeType }) => changeType))).toEqual(new Set(['unchanged']));
    // Two models with six attributes each. The count also shows that no row was lost, which the
    // set of kinds alone would not.
    expect(rows).toHaveLength(12);

    // Its own file also fits a model that has got another name since.
    const own = writeCsv(batchHeader, batchRowsOfAll([model]).map(batchCells));
    // Both models have to go first, or the file would still find one under the old name. Now its
    // single model name matches nothing that is open.
    store.dispatch(commonActions.resetState());
    open({ ...model, modelName: '새 이름' });
    expect(new Set((await compare(own)).map(({ changeType }) => changeType))).toEqual(new Set(['unchanged']));
  },
);

// A cell that is missing at the end of a line leaves the value alone, while an empty one clears
// it. Of two rows for one attribute the later counts and the earlier is skipped. One foreign model
// name is accepted as a copy of the open model; with several foreign names, or with one beside the
// model's own, the foreign rows are errors. "15,2" as a length is split into length 15 and
// precision 2.
test.each<[string, string, string[]]>([
  ['names in any case', `${KEY},설명\ntb_cust, cust_nm ,이름`, ['modify 이름']],
  ['other headers', 'tableName,COLUMN_NAME,설명\nTB_CUST,CUST_NM,이름', ['modify 이름']],
  ['a cell that is missing', `${KEY},속성논리명\nTB_CUST,CUST_NM`, ['unchanged']],
  ['a cell that is empty', `${KEY},속성논리명\nTB_CUST,CUST_NM,`, ['modify ']],
  ['lengths', `${KEY},길이\nTB_CUST,CUST_NM,20.0\nTB_CUST,RMK,abc`, ['modify 20', 'modify abc']],
  [
    'the column list of a table definition',
    '테이블 물리명,컬럼 물리명,컬럼 논리명,길이,PK,Not Null\nTB_CUST,RMK,메모,"15,2",X,O',
    ['modify 메모 15 true 2'],
  ],
  ['types with lengths', `${KEY},데이터타입,길이\nTB_CUST,RMK,"NUMBER(7,2)",`, ['modify NUMBER 7 2']],
  [
    'a flag that is none',
    `${KEY},PK여부\nTB_CUST,RMK,아마\nTB_CUST,CUST_NM,no`,
    ['error PK여부 값을 읽을 수 없음 (아마)', 'unchanged'],
  ],
  [
    'what a line decides',
    `${KEY},PK여부,FK여부\nTB_ORD,CUST_NO,Y,N`,
    ['error PK여부는 관계선이 정하므로 바꿀 수 없음'],
  ],
  ['an identifier that may be empty', `${KEY},NotNull여부\nTB_CUST,CUST_NO,N`, ['unchanged']],
  [
    'rows of another model',
    `모델명,${KEY},설명\n시험 모델,TB_CUST,RMK,가\n구매,TB_CUST,RMK,나`,
    ['modify 가', 'error 모델에 없는 속성 (모델명="구매")'],
  ],
  [
    'rows of several models, none of which is ours',
    `모델명,${KEY},설명\n가,TB_CUST,RMK,가\n나,TB_CUST,RMK,나`,
    ['error 모델에 없는 속성 (모델명="가")', 'error 모델에 없는 속성 (모델명="나")'],
  ],
  ['rows of a copy', `모델명,${KEY},설명\n사본,TB_CUST,RMK,나`, ['modify 나']],
  ['two rows for one', `${KEY},설명\nTB_CUST,RMK,하나\nTB_CUST,RMK,`, ['skipped', 'unchanged']],
  [
    'unknown names',
    `${KEY}\nTB_CUST,X\n,RMK`,
    [
      'error 모델에 없는 속성 (엔터티물리명="tb_cust", 속성물리명="x")',
      'error 비교키(엔터티물리명)가 비어있음',
    ],
  ],
])('compares %s', async (_, file, expected) => {
  open(shop());
  expect(describe(await compare(file))).toEqual(expected);
});

// Differences that a spreadsheet program causes must not count as changes: 01 read back as 1, or
// 99991231235959 shown as 9.99912E+13. NUMBER(10) against length 10 and precision 2 clears the
// precision, hence one empty new value.
test.each([
  [
    'a type without precision',
    { dataLength: '10', dataPrecision: '2' },
    '데이터타입',
    'NUMBER(10)',
    'modify ',
  ],
  ['a precision with the length', { dataLength: '15,2' }, '데이터타입', '"NUMBER(15,2)"', 'modify 15 2'],
  ['a code that a spreadsheet program took for a number', { defaultValue: '01' }, '기본값', '1', 'unchanged'],
  [
    'a long number that such a program has rounded',
    { defaultValue: '99991231235959' },
    '기본값',
    '9.99912E+13',
    'unchanged',
  ],
  ['a new number', { defaultValue: '' }, '기본값', '0', 'modify 0'],
  ['a text that it took for a formula', {}, '설명', '오류:509', 'error 설명 값을 읽을 수 없음 (오류:509)'],
])('compares %s with what the model has', async (_, fields, column, cell, expected) => {
  const model = shop();
  // The item is changed before the model is opened and compared, since `batchRowsOf` caches its
  // rows by model object and would not notice a later change in place.
  Object.assign(model.attrs[0].items[2], { dataType: 'NUMBER', ...fields });
  open(model);
  expect(describe(await compare(`${KEY},${column}\nTB_CUST,RMK,${cell}`))).toEqual([expected]);
});

test('a row that names a model never changes another one, also when its attribute has gone', async () => {
  const model = shop();
  // Takes 비고 (RMK) out of the first model while the second still has it. The row for 시험 모델 must
  // then fail instead of falling back to the attribute in 사본.
  model.attrs[0].items.pop();
  open(model, shop({ key: 'second', modelName: '사본' }));
  const file = `모델명,${KEY},설명\n사본,TB_CUST,RMK,나\n시험 모델,TB_CUST,RMK,가`;
  expect(describe(await compare(file))).toEqual([
    'modify 나',
    'error 모델에 없는 속성 (엔터티물리명="tb_cust", 속성물리명="rmk")',
  ]);
});

test('texts are merged once, and what finds an attribute is never corrected', async () => {
  open(shop());
  // Adds the logical name to the keys and sets every mapping to 'add'. The logical name could
  // itself be merged, so this checks that being a key keeps it out of the changes.
  const merged = (config: MappingConfig): MappingConfig => ({
    keyFields: [...config.keyFields, 'attrLogicalName'],
    fieldMappings: Object.fromEntries(
      Object.entries(config.fieldMappings).map(([field, mapping]) => [field, { ...mapping, mode: 'add' }]),
    ) as MappingConfig['fieldMappings'],
  });
  const file = `${KEY},속성논리명,설명\nTB_CUST,CUST_NM,고객명,이름`;
  updateAttribute('고객', '고객.고객명', { description: '성명' });
  const rows = await compare(file, merged);
  expect(describe(rows)).toEqual(['modify 성명[이름]']);
  applyAttributeChanges(
    rows.flatMap(({ original, fieldChanges }) => (original ? [{ original, fieldChanges }] : [])),
  );
  // The model now holds 성명[이름]. Adding 이름 again must find it there and change nothing, so the same
  // file can be applied twice.
  expect(describe(await compare(file, merged))).toEqual(['unchanged']);
});

test.each([
  ['no column', ['#번호', '이름', '메모', '등급']],
  ['a few columns', ['#번호:NO', '이름', '메모', '등급']],
  ['most columns', ['#번호:NO', '이름:NM', '메모', '등급:GRADE']],
  ['two columns, which are the same,', ['#출발:ARPT_CD', '#도착:ARPT_CD']],
])('a model with physical names for %s takes its own file, too', async (_, attributes) => {
  open(buildNamed({ '고객:TB_CUST': attributes }, []));
  const rows = batchRowsOfAll(listModels());
  const upload = await read(writeCsv(batchHeader, rows.map(batchCells)));
  // The setup is derived from the model's own rows, as the usual key columns can be empty or
  // ambiguous in these models.
  const setup = firstSetupFor(rows);
  expect(validateAttributeCsv(upload, setup.keyFields).errors).toEqual([]);
  const fieldMappings = mapAllByName(setup, upload.columns);
  const compared = await compareAttributes(rows, upload, { ...setup, fieldMappings });
  expect(describe(compared)).toEqual(attributes.map(() => 'unchanged'));
});

test.each([
  ['names them apart', 'ARPT_CD,출발,가\nR,ARPT_CD,도착,나', ['modify 가 출발', 'modify 나 도착']],
  ['has other names for them', 'ARPT_CD,출발지,가\nR,ARPT_CD,도착지,나', ['error', 'error']],
  ['has their numbers', 'ARPT_CD,도착,가\nR,ARPT_CD_2,출발,나', ['modify 가 출발', 'modify 나 도착']],
])('of two columns of one name each gets its own where the file %s', async (_, lines, expected) => {
  open(buildNamed({ '항로:R': ['#출발:ARPT_CD', '#도착:ARPT_CD'] }, []));
  const rows = await compare(`${KEY},속성논리명,설명\nR,${lines}`);
  // Shows just the new description and the attribute that was matched. In the last case ARPT_CD_2
  // goes to 도착 although the row says 출발: the numbered physical name outweighs the logical one.
  expect(
    rows.map(({ changeType, fieldChanges, original }) =>
      [changeType, fieldChanges.description?.newValue, original?.attrLogicalName].filter(Boolean).join(' '),
    ),
  ).toEqual(expected);
});

/**
 * Keeps what `applyAttributeChanges` takes: modified rows with an attribute behind them. Errors,
 * skipped and unchanged rows drop out here.
 */
const planned = async (file: string) =>
  (await compare(file)).flatMap(({ changeType, original, fieldChanges }) =>
    changeType === 'modify' && original ? [{ original, fieldChanges }] : [],
  );

/**
 * Row one renames the identifier and gives it a type, row two makes 고객명 an identifier, and row
 * three renames 비고 to 고객명, a name its neighbour already has. The comparison alone lets all three
 * pass as modified.
 */
const CHANGES = `${KEY},속성논리명,데이터타입,PK여부
TB_CUST,CUST_NO,회원번호,NUMERIC,Y
TB_CUST,CUST_NM,고객명,,Y
TB_CUST,RMK,고객명,,N`;

test('what the model will not take is an error of the plan, before anything is applied', async () => {
  open(shop());
  const file = await readCsvFile(new Blob([CHANGES]));
  const fieldMappings = mapAllByName(NO_SETUP, uploadIn(file).columns);
  const { rows } = await makePlan('shop', 'plan', listModels(), { ...NO_SETUP, fieldMappings, file });
  expect(describe(rows)).toEqual([
    'modify 회원번호 NUMERIC',
    'modify true',
    "error '고객명' 속성이 이미 있습니다.",
  ]);
});

test('a new identifier gets its keys, a type reaches them, and one undo or 원복 takes all of it back', async () => {
  open(shop());
  const before = activeModel();
  const { success, failures, followers, newKeys, backup } = applyAttributeChanges(await planned(CHANGES));
  expect(failures).toEqual(["TB_CUST.RMK: '고객명' 속성이 이미 있습니다."]);
  // Two of three rows succeed. The 고객번호 in 주문 follows to NUMERIC, and 고객명, now an identifier, is
  // carried into 주문 as a new key, which raises the attribute count from six to seven.
  expect({ success, followers, newKeys }).toEqual({ success: 2, followers: 1, newKeys: 1 });
  expect(rowsOf(activeModel(), '고객')).toEqual(['#회원번호', '#고객명', '비고']);
  expect(rowsOf(activeModel(), '주문').toSorted()).toEqual(['#주문번호', '*고객명', '*고객번호', '*금액']);
  expect(faultsOf(activeModel())).toEqual([]);
  undo();
  expect(activeModel()).toMatchObject({ attrs: before.attrs, edges: before.edges });

  // Undo has already restored the old state, so the written model is put back for 원복 to have
  // something to revert.
  store.dispatch(commonActions.setModelInfo(backup[0].after));
  expect(revertChanges(backup)).toMatchObject({ hasReverted: true, closed: [] });
  expect(activeModel()).toMatchObject({ attrs: before.attrs, edges: before.edges });
});

test('a value that was corrected by hand since the comparison stays, and is told', async () => {
  open(shop());
  const rows = await planned(`${KEY},설명\nTB_CUST,RMK,파일\nTB_CUST,CUST_NM,이름`);
  // The edit comes between comparing and applying. 손으로 is neither the compared value '' nor the
  // planned 파일, so that row is left out while the other is still written.
  updateAttribute('고객', '고객.비고', { description: '손으로' });
  const { success, failures } = applyAttributeChanges(rows);
  expect([success, failures]).toEqual([1, ['TB_CUST.RMK: 비교한 뒤에 설명 값이 바뀌었습니다.']]);
  expect(activeModel().attrs[0].items.map(({ description }) => description)).toEqual(['', '이름', '손으로']);
});

test('원복 leaves later work alone', async () => {
  open(shop());
  const { backup } = applyAttributeChanges(await planned(CHANGES));
  updateAttribute('주문', '주문.금액', { description: '합계' });
  // The batch had set this type to NUMERIC. As it is CHAR by now, 원복 must restore the name 고객번호
  // but leave the type.
  updateAttribute('고객', '고객.고객번호', { dataType: 'CHAR' });
  revertChanges(backup);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호', '고객명', '비고']);
  // The key that came with the identifier goes with it.
  expect(rowsOf(activeModel(), '주문').toSorted()).toEqual(['#주문번호', '*고객번호', '*금액']);
  const itemOf = (id: string) =>
    activeModel()
      .attrs.flatMap(({ items }) => items)
      .find((item) => item.id === id);
  expect([itemOf('주문.금액')?.description, itemOf('고객.고객번호')?.dataType]).toEqual(['합계', 'CHAR']);
  expect(faultsOf(activeModel())).toEqual([]);
});

test('원복 says what it could not take back, and can be done again', async () => {
  open(shop());
  const { backup } = applyAttributeChanges(await planned(`${KEY},속성논리명\nTB_CUST,CUST_NM,성명`));
  // 비고 takes the name that 원복 has to give back, so the model refuses it. Once the name is free
  // again, the same backup still works.
  updateAttribute('고객', '고객.비고', { text: '고객명' });
  const failures = ["TB_CUST.CUST_NM: '고객명' 속성이 이미 있습니다."];
  expect(revertChanges(backup)).toMatchObject({ hasReverted: false, failures });
  updateAttribute('고객', '고객.비고', { text: '비고' });
  expect(revertChanges(backup)).toMatchObject({ hasReverted: true, failures: [], closed: [] });
});

test('원복 leaves a group of lines alone that was made since', async () => {
  open(shop());
  const { backup } = applyAttributeChanges(await planned(CHANGES));
  const exclusiveGroups = [{ id: 'since' }] as unknown as ModelRecord['exclusiveGroups'];
  store.dispatch(commonActions.setModelInfo({ ...activeModel(), exclusiveGroups }));
  revertChanges(backup);
  // `toBe` compares identity: the later array itself has to survive, not be replaced by the one in
  // the backup.
  expect(activeModel().exclusiveGroups).toBe(exclusiveGroups);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호', '고객명', '비고']);
});

test('what was applied stands until no value of it is left, and a closed model keeps its part', async () => {
  open(shop({ mdlrmdlId: 'M1' }), shop({ key: 'second', modelName: '사본' }));
  const file = `모델명,${KEY},설명\n시험 모델,TB_CUST,RMK,가\n사본,TB_CUST,RMK,나`;
  const applied = applyAttributeChanges(await planned(file));
  // A function, because the open models have to be read anew at each check.
  const hasGone = () => isUndone(applied, listModels());
  // Taken before the model is closed, to be opened again below under the key M1, which equals its
  // `mdlrmdlId`. The backup still knows it as test-model.
  const model = activeModel();
  updateAttribute('주문', '주문.금액', { description: '합계' });
  store.dispatch(commonActions.closeModels(['test-model']));
  expect(revertChanges(applied.backup)).toMatchObject({ hasReverted: true, closed: ['시험 모델'] });
  // 사본 has been reverted, but the closed model could not be, so the batch does not count as undone
  // yet.
  expect(hasGone()).toBe(false);

  // Out of the server it comes back under another key.
  open(structuredClone({ ...model, key: 'M1' }));
  expect(hasGone()).toBe(false);
  expect(revertChanges(applied.backup)).toMatchObject({ hasReverted: true, closed: [] });
  expect(activeModel().attrs[0].items[2].description).toBe('');
  // An unrelated edit makes the model differ from its state before the batch. It still counts as
  // undone, since none of the applied values is left.
  updateAttribute('주문', '주문.금액', { description: '총액' });
  expect(hasGone()).toBe(true);
});

test('each model gets its own step; what has gone meanwhile fails by its name', async () => {
  open(shop(), shop({ key: 'second', modelName: '사본' }), shop({ key: 'third', modelName: '예비' }));
  const rows = await planned(
    `모델명,${KEY},설명\n시험 모델,TB_CUST,RMK,가\n사본,TB_CUST,RMK,나\n예비,TB_CUST,RMK,다`,
  );
  store.dispatch(commonActions.closeModels(['third']));
  // 예비 was closed after planning, so its row fails under the model name kept in the row, and the
  // other two models are written all the same.
  const { success, failures } = applyAttributeChanges(rows);
  expect([success, failures]).toEqual([2, ["TB_CUST.RMK: '예비' 모델이 닫혀 있습니다."]]);
  const texts = () => listModels().map(({ attrs }) => attrs[0].items[2].description);
  expect(texts().toSorted()).toEqual(['가', '나']);
  // Presses that follow each other too fast are taken for one.
  await new Promise((resolve) => setTimeout(resolve, 150));
  undo();
  // One undo empties the description in one model and leaves 나 in the other, which shows that the
  // steps are separate.
  expect(texts().toSorted()).toEqual(['', '나']);
});

test.each<[string, string, string | string[]]>([
  [
    'no key column',
    '속성물리명,설명\nA,b',
    ['필수 컬럼 "엔터티물리명"이 없습니다. (발견된 컬럼: 속성물리명, 설명)'],
  ],
  ['headers only', KEY, ['유효한 행이 없습니다.']],
  ['an open quote', `${KEY}\nA,"B`, '2번째 줄에서 시작한 따옴표가 닫히지 않았습니다.'],
])('a file with %s is refused', async (_, text, reason) => {
  // A string in the table stands for an error thrown while reading, a list for errors that the
  // validation returns.
  if (typeof reason === 'string') await expect(read(text)).rejects.toThrow(reason);
  else expect(validateAttributeCsv(await read(text), NO_SETUP.keyFields).errors).toEqual(reason);
});

test('rows that will not count are told', async () => {
  // Empty lines and a line of blanks are not numbered, so the second A,B is row 2. The last line
  // counts as row 4 because of its third cell, though no header belongs to it. The duplicate stays
  // among the two valid rows.
  const check = validateAttributeCsv(await read(`${KEY}\nA,B\n\n , \nA,B\nA,\n,,설명`), NO_SETUP.keyFields);
  expect(check).toEqual({
    errors: [],
    warnings: [
      '행 2: 중복된 키 (A.B) (나중 값 사용)',
      '행 3: 속성물리명이 비어있습니다 (무시됨)',
      '행 4: 엔터티물리명이 비어있습니다 (무시됨)',
    ],
    validRows: 2,
  });
});
