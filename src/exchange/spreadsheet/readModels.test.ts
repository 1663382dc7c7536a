/*
 * Sends models through workbooks of both layouts and checks what comes back, mostly after changing
 * rows the way people do in a spreadsheet. A test builds a model, turns it into sheets, edits
 * their rows in place and has them written and read: by `reopen` where the workbook must be
 * accepted, by `reread` where the warnings matter too. Sheets are written anew at each reading, so
 * one test can change and read the same sheets several times. Rows are picked by position: the
 * sheets of a table definition are overview, tables, columns and lines, and columns stand table by
 * table in the order of the model.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { createNewImageNode, createNewMemoNode, isEntity } from '@/model/records/nodes';
import { readModel } from '@/model/records/readModel';
import { removeRelationship } from '@/model/relationships/removeRelationship';
import { buildModel, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { analyzeDDL } from '../ddl/analyzeDDL';
import { buildModelFromDDL } from '../ddl/buildModelFromDDL';
import { buildMultiModelSheets, buildWorkbookSheets } from './buildWorkbookSheets';
import { readModels, type WorkbookContent } from './readModels';
import { readWorkbook } from './readWorkbook';
import { CELL_TEXT_LIMIT, type ExcelFormat, type Sheet, type SheetRow, toTable } from './sheets';
import { writeWorkbook } from './writeWorkbook';

async function reopen(sheets: Sheet[], format: ExcelFormat): Promise<ModelRecord[]> {
  // The sheets really become a file and are parsed again, so whatever a cell does to numbers,
  // flags and long texts is part of the test.
  const content = readModels(await readWorkbook(new Blob([await writeWorkbook(sheets)])));
  // Checked here so that a refused workbook fails with its format and validity, not later with a
  // missing model.
  expect(content).toMatchObject({ format, isValid: true });
  return content.models;
}

/** The model with every id replaced by the place where it stands, and without empty fields. */
function contentOf(model: ModelRecord): unknown {
  const items = model.attrs.flatMap((group) => group.items);
  const ids = [...model.nodes, ...model.edges, ...items].map(({ id }) => id);
  // Boxes come first, then lines, then attributes, so the first box is "#0" in the original and in
  // its copy. References such as the source of a line compare equal if they lead to the same
  // place, although the ids differ.
  const names = new Map(ids.map((id, place) => [id, `#${place}`]));
  const { nodes, modelName, modelDescription, projectNm, modelConfig } = model;
  // An emptied id vanishes below together with the other empty texts; ids of groups are not among
  // the names above.
  const groups = [...model.exclusiveGroups, ...model.subtypeGroups].map((group) => ({ ...group, id: '' }));
  const edges = model.edges.map((line) => ({
    ...line,
    // Only copies of the line's own handles.
    data: { ...line.data, sourceHandle: '', targetHandle: '' },
  }));
  // One edgeId and a list of one mean the same, so both sides are brought to lists before they are
  // compared.
  const attrs = model.attrs.map((group) => ({
    ...group,
    items: group.items.map((item) => ({ ...item, edgeId: toEdgeIdList(item.edgeId) })),
  }));
  // The trip through JSON drops undefined fields. The reviver then removes empty texts and swaps
  // an id wherever it is a whole value, also deep within a group; an id inside a longer text or
  // used as a property name would stay.
  return JSON.parse(
    JSON.stringify({ modelName, modelDescription, projectNm, modelConfig, nodes, edges, attrs, groups }),
    (_, value) => (value === '' ? undefined : (names.get(value) ?? value)),
  );
}

const FOLDER = 'resources/samples/';

// Each sample becomes a test of its own. The folder is found from the working directory, so the
// tests have to run from the root of the project.
test.each(readdirSync(FOLDER).filter((name) => name.endsWith('.json')))(
  'the backup of %s comes back whole, under ids of its own',
  async (file) => {
    const model = readModel(JSON.parse(readFileSync(FOLDER + file, 'utf8')))!;
    const position = { x: 5, y: 7 };
    // Four letters repeated CELL_TEXT_LIMIT / 2 times are twice as long as the limit, so the
    // address can't fit into one cell.
    const url = `data:image/png;base64,${'가나다라'.repeat(CELL_TEXT_LIMIT / 2)}`;
    model.nodes.push(createNewMemoNode({ position, content: '참고' }), createNewImageNode({ position, url }));
    model.modelConfig = { diagramMode: 'P' };
    // uniqueKeys stands beside the items of its group and has no column, so it travels in the
    // model's dataJson. It names an attribute by id, which has to lead to the same attribute in
    // the copy.
    model.attrs[0].uniqueKeys = [[model.attrs[0].items[1].id]];
    const [copy] = await reopen(buildWorkbookSheets(model, 'standard'), 'standard');
    expect(contentOf(copy)).toEqual(contentOf(model));
    expect(faultsOf(copy)).toEqual([]);
    // Boxes and lines of the copy must share no id with the original.
    const ids = new Set([...model.nodes, ...model.edges].map(({ id }) => id));
    expect([...copy.nodes, ...copy.edges].filter(({ id }) => ids.has(id))).toEqual([]);
  },
);

/**
 * Tests count on these positions. The lines are 부서 to itself, 부서 to 직원, and two from 직원 to 발령: an
 * identifying one with the key 직원ID and another whose key is called 승인직원ID. The tables hold 3, 2
 * and 3 columns, keys included.
 */
const company = () =>
  buildModel(
    { 부서: ['#부서ID:DEPT_ID', '부서명:DEPT_NM'], 직원: ['#직원ID:EMP_ID'], 발령: ['#발령번호:NO'] },
    [
      ['부서', '부서', 'NR', { 부서ID: '상위부서ID' }],
      ['부서', '직원', 'NR'],
      ['직원', '발령'],
      ['직원', '발령', 'NR', { 직원ID: '승인직원ID' }],
    ],
    { modelName: '인사' },
  );

test('every column that the table definition has is known when it is read', () => {
  const sheets = buildWorkbookSheets(company(), 'table-definition');
  // No file is needed here: the rows go to the reader as plain tables. A heading that it doesn't
  // know would show up as a warning, so a column added to the definition must also be made known
  // to the reader.
  const { warnings } = readModels(new Map(sheets.map(({ name, rows }) => [name, toTable(rows)])));
  expect(warnings).toEqual([]);
});

test('the table definition comes back with its tables, columns, lines and keys', async () => {
  const model = company();
  // The definition lists entities alone, so this picture must be missing from the copy and must
  // not turn into a table.
  model.nodes.push(createNewImageNode({ position: { x: 0, y: 0 } }));
  const [copy] = await reopen(buildWorkbookSheets(model, 'table-definition'), 'table-definition');
  expect(faultsOf(copy)).toEqual([]);
  const idOf = (name: string) => copy.nodes.find((node) => node.data.entityName === name)!.id;
  expect(copy.nodes.filter(isEntity)).toHaveLength(copy.nodes.length);
  // Ids are new in the copy, so its tables are looked up by name.
  for (const name of ['부서', '직원', '발령']) expect(rowsOf(copy, idOf(name))).toEqual(rowsOf(model, name));
  expect(copy.edges.map(({ data }) => [data?.isIdenRel, data?.nameMaps])).toEqual(
    model.edges.map(({ data }) => [data?.isIdenRel, data?.nameMaps]),
  );
  // The sheets hold neither handles nor markers; the reader has to supply both.
  expect(copy.edges[0]).toMatchObject({
    sourceHandle: 'source_right5',
    targetHandle: 'target_left5',
    data: { markerEnd: '_ZeroOneOrMore' },
  });

  const approval = copy.edges[3];
  // Both lines from 직원 lead to 발령. Taking away the one for the approver must remove 승인직원ID and
  // leave 직원ID, which works only if each line came back with its own key.
  const left = removeRelationship(copy, approval.id, true).model;
  expect(rowsOf(left, idOf('발령'))).toEqual(['#직원ID', '#발령번호']);
});

test.each(['standard', 'table-definition'] as const)(
  'models of equal names stay apart in one workbook (%s)',
  async (format) => {
    // A backup writes the fields of a box as cells, so this one would collide with the column that
    // names the model. `withName` drops it and puts the model's present name first.
    const renamed = company();
    // What an older import left on a box.
    Object.assign(renamed.nodes[0], { 모델명: '지난 이름' });
    const models = await reopen(
      buildMultiModelSheets([company(), renamed, buildModel({ 가: [] }, [], { modelName: '' })], format),
      format,
    );
    // The second 인사 is numbered, and a model without a name comes back under a default one. Boxes
    // and lines are counted to show that rows of equal names were not thrown together.
    expect(models.map((model) => [model.modelName, model.nodes.length, model.edges.length])).toEqual([
      ['인사', 3, 4],
      ['인사_1', 3, 4],
      ['새모델', 1, 0],
    ]);
    expect(models[1].nodes[0]).not.toHaveProperty('모델명');
  },
);

test.each(['standard', 'table-definition'] as const)(
  'a model without entities keeps its place in a workbook (%s)',
  async (format) => {
    const empty = buildModel({}, [], { modelName: '빈 모델', modelDescription: '나중에' });
    const idle = buildModel({ 가: [] }, [], { modelName: '가' });
    // A model without boxes has no rows beyond the first sheet, so its row there is the sole trace
    // of it. The second pair leaves the other sheets without any rows at all.
    for (const models of [
      [empty, idle],
      [empty, { ...empty, modelName: '다른 빈 모델' }],
    ]) {
      const copies = await reopen(buildMultiModelSheets(models, format), format);
      expect(copies.map((copy) => [copy.modelName, copy.modelDescription, copy.nodes.length])).toEqual(
        models.map((model) => [model.modelName, model.modelDescription, model.nodes.length]),
      );
    }
    const sheets = buildWorkbookSheets(idle, 'table-definition');
    // One overview and one table, but no columns and no lines: a table without columns is still
    // listed.
    expect(sheets.map(({ rows }) => rows.length)).toEqual([1, 1, 0, 0]);
    expect(sheets[1].rows[0]).toMatchObject({ '컬럼 수': 0 });
  },
);

test('foreign keys of a script come back from its table definition', async () => {
  // The script has two references from film to the same table, a BIGINT that refers to an INT, and
  // a reference of two columns of which just one is NOT NULL. Its five lines come in the order of
  // the references.
  const script = `CREATE TABLE customer (id INT PRIMARY KEY);
    CREATE TABLE language (language_id INT PRIMARY KEY);
    CREATE TABLE film (id INT PRIMARY KEY, language_id INT REFERENCES language, original_id INT REFERENCES language);
    CREATE TABLE shop (region INT, no INT, PRIMARY KEY (region, no));
    CREATE TABLE orders (id BIGINT PRIMARY KEY, customer_id BIGINT REFERENCES customer, film_id INT REFERENCES film,
      shop_region INT NOT NULL, shop_no INT, FOREIGN KEY (shop_region, shop_no) REFERENCES shop);`;
  const { parsed } = analyzeDDL(script, 'auto');
  const model = buildModelFromDDL(parsed, { modelName: '대여', commentMapping: 'both' });
  const keysIn = ({ edges }: ModelRecord) => edges.map(({ data }) => data?.nameMaps);
  // Kept in a variable because the second half of the test empties cells in these very rows.
  const sheets = buildWorkbookSheets(model, 'table-definition');
  const [copy] = await reopen(sheets, 'table-definition');
  // The names differ, as in original_id for language_id, so the ids in the sheet must have told
  // which column belongs to which line.
  expect(keysIn(copy)).toEqual(keysIn(model));
  // One column that may be empty is enough for a row without a parent.
  expect(copy.edges.every(({ data }) => data?.nullCheck)).toBe(true);
  // Older workbooks name no keys: then only names tell, and no column is taken for another one's.
  for (const row of sheets[3].rows) Object.assign(row, { 레이블: '', '키 컬럼 ID': '' });
  const [old] = await reopen(sheets, 'table-definition');
  // language_id bears the name of its identifier, and film_id is the name of the parent with "id"
  // behind it. original_id resembles neither, and customer_id is a BIGINT beside an INT; their
  // lines stay without a key rather than get a doubtful one.
  expect(keysIn(old)).toEqual([[{ language_id: 'language_id' }], [], [], [{ id: 'film_id' }], []]);
});

test('all keys of a line come back, also those that its name leaves out', async () => {
  const upper = { 회사: '상위회사', 사업부: '상위사업부', 부서: '상위부서' };
  const model = buildModel({ 조직: ['#회사:CO', '#사업부:DIV', '#부서:DEPT', '이름'] }, [
    ['조직', '조직', 'NR', upper],
  ]);
  // The first four columns are the table's own, and the rest are the keys of the line to itself.
  // With physical names such as UP_CO, they agree with their identifiers in neither name.
  for (const item of model.attrs[0].items.slice(4)) item.physicalName = `UP_${item.physicalName}`;
  const [copy] = await reopen(buildWorkbookSheets(model, 'table-definition'), 'table-definition');
  // nameMaps is a list of small maps. Merged into one object, they are compared without regard to
  // their order.
  expect(Object.assign({}, ...(copy.edges[0].data?.nameMaps ?? []))).toEqual(upper);
});

test('keys come back that lines share with each other or with a tree', async () => {
  // Only 계정 has another name in each line. 회사 and 연도 are called the same in all three, so the two
  // lines to 전표 lead to the same columns there, and their labels have to tell them apart.
  const model = buildModel({ 계정: ['#회사', '#연도', '#계정'], 전표: ['#회사', '#번호'] }, [
    ['계정', '계정', 'NR', { 계정: '상위계정' }],
    ['계정', '전표', 'NR', { 계정: '차변계정' }],
    ['계정', '전표', 'NR', { 계정: '대변계정' }],
  ]);
  const [copy] = await reopen(buildWorkbookSheets(model, 'table-definition'), 'table-definition');
  const linesOf = ({ edges }: ModelRecord) => edges.map(({ data }) => [data?.label, data?.nameMaps]);
  expect(linesOf(copy)).toEqual(linesOf(model));
});

test('a suggestion comes back as one, and whoever deletes the word confirms it', async () => {
  const model = buildModel({ 주문: ['#주문번호'], 취소: ['#주문번호'], 상세: ['#순번', '주문번호'] }, [
    ['주문', '상세', 'NR'],
    ['취소', '상세', 'UR'],
  ]);
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // The second line, from 취소, is the suggestion. It competes with the confirmed line from 주문 for
  // the one column 주문번호.
  const [, suggestion] = sheets[3].rows;
  // Reads the sheets as they are at the moment of the call, so it serves before and after the
  // change below.
  const read = async () => {
    const [{ edges }] = await reopen(sheets, 'table-definition');
    return edges.map(({ data }) => [data?.isConfirmed, data?.nameMaps]);
  };
  const keys = [{ 주문번호: '주문번호' }];
  expect(suggestion['관계 유형']).toBe('비식별 (미확정)');
  // While it is unconfirmed, the suggestion has no keys, although a column of the fitting name
  // exists.
  expect(await read()).toEqual([
    [true, keys],
    [false, []],
  ]);
  // Without the word in brackets it is an ordinary line, which finds 주문번호 and shares it with the
  // first.
  suggestion['관계 유형'] = '비식별';
  expect(await read()).toEqual([
    [true, keys],
    [true, keys],
  ]);
});

/** A table definition that tells by names alone which columns are keys, as people write it. */
function sheetsByName(model: ModelRecord): Sheet[] {
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // Only the pairs of the lines are emptied. The columns keep their own ids, but nothing says any
  // more which of them is the key of which line, except the names in 레이블.
  for (const row of sheets[3].rows) row['키 컬럼 ID'] = '';
  return sheets;
}

/**
 * With both names gone, nothing visible connects the column to its line; the hidden ids must do
 * it.
 */
const renameBoth = (row: SheetRow) =>
  Object.assign(row, { '컬럼 논리명': '대상자', '컬럼 물리명': 'TARGET' });
/**
 * Written as `keysOf` below prints a line: the identifier, "=", and its key, with a blank between
 * the pairs.
 */
const TARGETS = '회사=발령회사 사번=대상자';
const APPROVERS = '회사=승인회사 사번=승인사번';

// The rows changed here are, from 0: 회사, 사번 of 사원, then 번호, 발령회사, 발령사번, 승인회사, 승인사번 of 발령. So
// number 4 is the second key of the first line. Each case gives the keys expected for each line
// and, where some are lost, how many lines the warning must count. A key may be lost, but it must
// not become that of another line or identifier.
test.each<[string, (columns: SheetRow[], lines: SheetRow[]) => void, string[], lost?: number]>([
  ['renames a key', ([, , , , key]) => Object.assign(key, { '컬럼 논리명': '대상자' }), [TARGETS, APPROVERS]],
  ['gives a key two new names', ([, , , , key]) => renameBoth(key), [TARGETS, APPROVERS]],
  [
    'replaces a word of its names in the whole sheet, and in the hidden heading',
    (columns) => {
      renameBoth(columns[4]);
      // The id moves under a heading that the reader doesn't know. `idsIn` still finds it by its
      // form: two runs of at least ten digits with a point between them.
      for (const row of columns) Object.assign(row, { '컬럼 번호': row['컬럼 ID'], '컬럼 ID': undefined });
    },
    [TARGETS, APPROVERS],
  ],
  [
    'renames a key and calls its line otherwise',
    ([, , , , key], [line]) => {
      renameBoth(key);
      // The label now names no column, so the pairs of ids are all that leads to the keys.
      line.레이블 = '발령한다';
    },
    [TARGETS, APPROVERS],
  ],
  [
    'renames a key and sorts the lines without their ids',
    ([, , , , key], [first, second]) => {
      renameBoth(key);
      // Each line now has the ids of the other, while the names stayed where they were. Following
      // the ids would give the first line the keys of the approver, so the renamed key counts as
      // lost and the second line keeps its own.
      [first['키 컬럼 ID'], second['키 컬럼 ID']] = [second['키 컬럼 ID'], first['키 컬럼 ID']];
    },
    ['회사=발령회사', APPROVERS],
    1,
  ],
  [
    'renames a key and moves it without its id',
    (columns) => {
      const [, , , , key, next] = columns;
      renameBoth(key);
      // 대상자 now stands beside the id written for 승인회사, a name that another column still bears.
      // `findByIds` takes this as the mark of ids left behind and returns an empty map, so no id
      // is believed, and names alone decide.
      [key['컬럼 ID'], next['컬럼 ID']] = [next['컬럼 ID'], key['컬럼 ID']];
    },
    ['회사=발령회사', APPROVERS],
    1,
  ],
  [
    'writes another column over a key',
    ([, , , , key]) => Object.assign(renameBoth(key), { '데이터 타입': 'CLOB' }),
    ['회사=발령회사', APPROVERS],
    1,
  ],
  [
    'writes a longer column of the same type over a key',
    ([, , , , key]) => Object.assign(renameBoth(key), { 길이: 4000 }),
    ['회사=발령회사', APPROVERS],
    1,
  ],
  [
    'calls two keys alike',
    (columns) => {
      // 발령회사 and 발령사번 get the same two names. Neither can be told from the other, so the first
      // line loses both, yet it counts as one line in the warning.
      for (const key of columns.slice(3, 5)) renameBoth(key);
    },
    ['', APPROVERS],
    1,
  ],
  [
    'copies an identifier to make another one',
    (columns) => columns.splice(1, 0, { ...columns[1], '컬럼 논리명': '구분', '컬럼 물리명': 'KIND' }),
    ['회사=발령회사 사번=발령사번', APPROVERS],
    2,
  ],
  [
    'adds an identifier, a column and a line',
    (columns, lines) => {
      // Typed rows have no ids. The new identifier has no key in 발령, so the two old lines miss one
      // each, and the new line, which has no label, finds none at all: three lines in the warning.
      columns.push({ '테이블 논리명': '사원', '컬럼 논리명': '구분', PK: 'Y' });
      columns.push({ '테이블 논리명': '발령', '컬럼 논리명': '비고' });
      lines.push({ '부모 테이블 논리명': '사원', '자식 테이블 논리명': '발령', '관계 유형': '비식별' });
    },
    ['회사=발령회사 사번=발령사번', APPROVERS, ''],
    3,
  ],
  [
    'adds a line and types its keys without a blank',
    (_, lines) =>
      lines.push({ '부모 테이블 논리명': '사원', '자식 테이블 논리명': '발령', 레이블: '승인회사,승인사번' }),
    ['회사=발령회사 사번=발령사번', APPROVERS, APPROVERS],
  ],
  [
    'copies a key and renames both',
    (columns) => {
      // The copy takes the id along. As both bearers are then renamed, `findByIds` can't say which
      // is the original and gives the id to neither. Had one kept its name, that one would count.
      columns.push({ ...columns[4], '컬럼 논리명': '담당자', '컬럼 물리명': 'OWNER' });
      renameBoth(columns[4]);
    },
    ['회사=발령회사', APPROVERS],
    1,
  ],
])('no key leads elsewhere when somebody %s', async (_, change, expected, lost = 0) => {
  const keys = (prefix: string) => ({ 회사: `${prefix}회사`, 사번: `${prefix}사번` });
  const model = buildModel({ 사원: ['#회사:CO', '#사번:EMP'], 발령: ['#번호:NO'] }, [
    ['사원', '발령', 'NR', keys('발령')],
    ['사원', '발령', 'NR', keys('승인')],
  ]);
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // The change gets the rows themselves, not copies, so pushing and sorting take effect in the
  // sheets that are written next.
  change(sheets[2].rows, sheets[3].rows);
  const { models, warnings } = await reread(sheets);
  const keysOf = ({ data }: DiagramEdge) =>
    (data?.nameMaps ?? []).flatMap((map) => Object.entries(map).map((pair) => pair.join('='))).join(' ');
  expect(models[0].edges.map(keysOf)).toEqual(expected);
  expect(faultsOf(models[0])).toEqual([]);
  // Every warning must be about lost keys: one of another kind would add an undefined entry and
  // fail the comparison, also where none is expected.
  expect(warnings.map((warning) => /찾지 못한 관계 \d개/.exec(warning)?.[0])).toEqual(
    lost > 0 ? [`찾지 못한 관계 ${lost}개`] : [],
  );
});

test('a line keeps its key where the child gets an identifier of its own, and is no longer part of it', async () => {
  const model = buildModel({ 주문: ['#주문번호'], 상세: ['#순번'] }, [['주문', '상세']]);
  const sheets = buildWorkbookSheets(model, 'table-definition');
  const [, , columns] = sheets.map(({ rows }) => rows);
  // The first row is the identifier of 주문; the others belong to 상세. The row of the line still says
  // that it is identifying, but its key is now an ordinary column, so the line must come back as a
  // non-identifying one.
  for (const row of columns.slice(1)) row.PK = 'N';
  columns.push({ '테이블 논리명': '상세', '컬럼 논리명': '상세ID', PK: 'Y' });
  const { models, warnings } = await reread(sheets);
  expect(models[0].edges[0].data).toMatchObject({ isIdenRel: false, nameMaps: [{ 주문번호: '주문번호' }] });
  expect(faultsOf(models[0])).toEqual([]);
  expect(warnings).toEqual([]);
});

test.each([
  ['another parent', '주문', '주문ID'],
  ['the same parent, also under one name,', '고객', '고객ID'],
])('a renamed column stays the key of its line beside one to %s', async (_, second, name) => {
  const model = buildModel({ 고객: ['#ID:ID'], 주문: ['#ID:ID'], 배송: ['#번호:NO'] }, [
    ['고객', '배송', 'NR', { ID: '고객ID' }],
    [second, '배송', 'NR', { ID: '둘째ID' }],
  ]);
  const sheets = sheetsByName(model);
  // Row 4 is the second key of 배송, 둘째ID. Its line still bears the old name in 레이블, and the new
  // name suggests 주문 in one case and in the other equals that of the column above it.
  sheets[2].rows[4]['컬럼 논리명'] = name;
  const [{ attrs, edges }] = await reopen(sheets, 'table-definition');
  // The column 번호 belongs to no line; the two others belong to the first and the second line, even
  // when both are called 고객ID.
  expect(attrs[2].items.map(({ edgeId }) => edgeId)).toEqual([[], ...edges.map(({ id }) => [id])]);
});

test.each<[string, string, string[], Relation[], string?]>([
  ['the column called after it', '회원번호', ['관리자번호'], [], '관리자번호'],
  ['that column also for a role', '등록자번호', ['관리자번호'], [], '관리자번호'],
  ['the same column where it has none of its own', '등록자번호', [], [], '등록자번호'],
  ['the same role beside a line of its own', '등록자번호', [], [['관리자', '게시글', 'NR']], '등록자번호'],
  ['no key of another parent beside a line of its own', '회원번호', [], [['관리자', '게시글', 'NR']]],
])('a line that is copied for another parent gets %s', async (_, label, columns, lines, expected) => {
  // 회원번호 becomes a key under the name in `label`, behind the columns that 게시글 has of its own.
  // Where 관리자번호 is among these, it is the natural key for the copied line.
  const model = buildModel(
    { 회원: ['#회원번호'], 관리자: ['#관리자번호'], 게시글: ['#글번호', ...columns] },
    [['회원', '게시글', 'NR', { 회원번호: label }], ...lines],
  );
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // People copy a row and change the parent they see. The label and the hidden ids still speak of
  // 회원, so they can't be taken at their word for 관리자.
  sheets[3].rows.push({ ...sheets[3].rows[0], '부모 테이블 논리명': '관리자' });
  const [{ edges }] = await reopen(sheets, 'table-definition');
  // Whatever the copy gets, the line it was copied from keeps its key.
  expect(edges[0].data?.nameMaps).toEqual([{ 회원번호: label }]);
  // The copy is the last line, behind a possible line of 관리자's own. Without a key its label must
  // be empty too, so that it doesn't go on naming the column of the other parent.
  expect(edges.at(-1)?.data).toMatchObject({
    nameMaps: expected ? [{ 관리자번호: expected }] : [],
    label: expected ?? '',
  });
});

test.each<[string, string[], string[]]>([
  ['거래처코드', ['거래처코드', '#순번'], ['회사코드', '거래처코드']],
  ['거래처코드', ['#거래처코드', '#순번'], ['회사코드', '거래처코드']],
  ['번호', ['#번호', '#순번'], []],
  ['계산서번호', ['#계산서번호'], []],
])(
  'a dashed line copied for another parent, whose key is 회사코드 and %s, finds it whole beside %s, or not at all',
  async (name, columns, keys) => {
    // 회사코드 is found in 계산서 in each case; the second identifier decides. 거래처코드 counts whether it is
    // an identifier of 계산서 or not, but 번호 there is the number of the child itself, and 계산서번호 its
    // own identifier. Then 회사코드 alone would be half a key, and the line gets none.
    const model = buildModel(
      {
        주문: ['#회사코드', '#주문번호'],
        거래처: ['#회사코드', `#${name}`],
        계산서: ['#회사코드', ...columns],
      },
      [['주문', '계산서', 'NR']],
    );
    const sheets = buildWorkbookSheets(model, 'table-definition');
    sheets[3].rows.push({ ...sheets[3].rows[0], '부모 테이블 논리명': '거래처' });
    const [{ edges }] = await reopen(sheets, 'table-definition');
    expect(edges[1].data).toMatchObject({ isIdenRel: false, nameMaps: keys.map((key) => ({ [key]: key })) });
  },
);

test.each([
  ['its copy for another parent', { '자식 테이블 논리명': '게시글' }],
  ['a line whose label names no column', { '자식 테이블 논리명': '부서', '관계 ID': '' }],
])('a line of an older workbook keeps the key of a role beside %s', async (_, cells) => {
  // 게시글 also has a column 회원번호 of its own, which bears the very name of the identifier. The label
  // says 등록자번호, and that must win.
  const model = buildModel(
    { 회원: ['#회원번호'], 관리자: ['#관리자번호'], 부서: ['#부서번호'], 게시글: ['#글번호', '회원번호'] },
    [['회원', '게시글', 'NR', { 회원번호: '등록자번호' }]],
  );
  const sheets = sheetsByName(model);
  // The added row copies the label, too. In the first case it leads to the same child, in the
  // second to 부서, where no column has that name; neither may make the first line doubt its label.
  sheets[3].rows.push({ ...sheets[3].rows[0], '부모 테이블 논리명': '관리자', ...cells });
  const [{ edges }] = await reopen(sheets, 'table-definition');
  expect(edges[0].data?.nameMaps).toEqual([{ 회원번호: '등록자번호' }]);
});

test.each([
  ["the table's own ID", ['#그룹:GRP_CD', '#코드:ID'], 'IR'],
  ['a numbered one', ['#번호:NO', '상위그룹:ID_2', '그룹:ID'], 'NR'],
] as const)('a line without a label finds its key beside %s', async (_, columns, kind) => {
  // The parent's identifier is 그룹, physically ID. In the first case ID in the child is 코드, its own
  // number, and the key is called GRP_CD; in the second, ID_2 stands before the right column. The
  // logical name has to settle both.
  const model = buildModel({ 코드그룹: ['#그룹:ID'], 코드: [...columns] }, [['코드그룹', '코드', kind]]);
  const sheets = sheetsByName(model);
  sheets[3].rows[0].레이블 = '';
  expect((await reopen(sheets, 'table-definition'))[0].edges[0].data?.nameMaps).toEqual([{ 그룹: '그룹' }]);
});

test('a key of several stays one when its column is renamed in the table definition', async () => {
  const model = buildModel({ 계정: ['#회사:CO', '#연도:YR'], 전표: ['#번호:NO'] }, [['계정', '전표', 'NR']]);
  const sheets = sheetsByName(model);
  // Row 3 is 회사 in 전표. The label still reads "회사, 연도", so its first name leads nowhere, but the
  // physical name CO is unchanged. Both pairs must come back, not the second alone.
  Object.assign(sheets[2].rows[3], { '컬럼 논리명': '회사코드' });
  const [copy] = await reopen(sheets, 'table-definition');
  expect(copy.edges[0].data?.nameMaps).toEqual([{ 회사: '회사코드' }, { 연도: '연도' }]);
});

test('a line whose column is renamed takes no numbered one of another line', async () => {
  const model = buildModel({ 고객: ['#번호'], 주문: ['#번호'], 배송: ['#번호'] }, [
    ['고객', '배송', 'NR', { 번호: '번호_dup1' }],
    ['주문', '배송', 'NR', { 번호: '번호_dup2' }],
  ]);
  const sheets = sheetsByName(model);
  // Row 4 is 번호_dup2, the key of the second line. 번호_dup1 also looks like a numbered 번호, but it
  // belongs to the first line, so the renamed column has to be found instead.
  sheets[2].rows[4]['컬럼 논리명'] = '주문번호';
  const [copy] = await reopen(sheets, 'table-definition');
  expect(copy.edges.map(({ data }) => data?.nameMaps)).toEqual([
    [{ 번호: '번호_dup1' }],
    [{ 번호: '주문번호' }],
  ]);
});

test.each([
  ['by name', '회사:CO', ['', '', '', '', '']],
  ['by name, whatever their types', '회사:CO', ['', '', '', 'CHAR', 'CHAR']],
  ['by type', '담당회사:SALE_CO', ['INT', 'CHAR', '', 'INT', 'CHAR']],
])('keys find identifiers that are moved in the sheet %s', async (_, column, types) => {
  // The part before the colon is the logical name. Within this test it hides the helper `company`.
  const [company] = column.split(':');
  const model = buildModel(
    { 사원: ['#회사:CO', '#사번:EMP'], 거래처: ['#번호:NO', '담당자:SALE_EMP', column] },
    [['사원', '거래처', 'NR', { 회사: company, 사번: '담당자' }]],
  );
  const sheets = buildWorkbookSheets(model, 'table-definition');
  const columns = sheets[2].rows;
  // Puts 사번 before 회사 in the parent, while the label keeps the old order, 회사 first. Pairing names
  // and identifiers by position would now cross them.
  columns.unshift(...columns.splice(1, 1));
  // Types are given for the rows after the move. In the last case 사번 and 담당자 are INT, 회사 and 담당회사
  // CHAR, so types tell what the names don't. In the second case the keys have a type and the
  // identifiers have none, which must not hinder the match by name.
  for (const [i, type] of types.entries()) columns[i]['데이터 타입'] = type;
  const [copy] = await reopen(sheets, 'table-definition');
  // The pairs follow the identifiers as they stand now, so 사번 comes first.
  expect(copy.edges[0].data?.nameMaps).toEqual([{ 사번: '담당자' }, { 회사: company }]);
});

test('a key that is called after its parent stays one when its column is renamed in the table definition', async () => {
  const model = buildModel({ 회원: ['#번호:ID'], 주문: ['#번호:ID', '주문자:MEMBER_ID', '금액:PRICE'] }, [
    ['회원', '주문', 'NR', { 번호: '주문자' }],
  ]);
  // The table is called SH_MEMBERS and its identifier ID; MEMBER_ID joins the two, though without
  // the prefix and the plural.
  Object.assign(model.nodes[0].data, { physicalName: 'SH_MEMBERS' });
  const sheets = sheetsByName(model);
  Object.assign(sheets[2].rows[2], { '컬럼 논리명': '주문회원' });
  const [copy] = await reopen(sheets, 'table-definition');
  expect(copy.edges[0].data?.nameMaps).toEqual([{ 번호: '주문회원' }]);
  // Now neither name reminds of the parent. The line loses its key, and the warning names the line
  // along with the word in its label that matched no column.
  Object.assign(sheets[2].rows[2], { '컬럼 물리명': 'BUYER_ID' });
  const { warnings } = readModels(await readWorkbook(new Blob([await writeWorkbook(sheets)])));
  expect(warnings).toEqual([expect.stringContaining('키 컬럼을 찾지 못한 관계 1개: 회원 → 주문 (주문자). ')]);
});

test('columns are called as in the script, and their keys come back, also when one is renamed', async () => {
  // 종착 stands before 시발, against the order of the identifiers, and physically all are ARPT_CD.
  // Order and physical names would both pair 출발 with 종착; the logical names have to prevent it.
  const model = buildModel(
    { 항로: ['#출발:ARPT_CD', '#도착:ARPT_CD'], 운항: ['#번호:NO', '종착:ARPT_CD', '시발:ARPT_CD'] },
    [
      ['항로', '운항', 'NR', { 출발: '시발', 도착: '종착' }],
      ['항로', '운항', 'NR', { 출발: '회항출발', 도착: '회항도착' }],
    ],
  );
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // Repeated names are numbered within each table from the second on, so counting starts again in
  // 운항.
  const columns = ['ARPT_CD', 'ARPT_CD_2', 'NO', 'ARPT_CD', 'ARPT_CD_2', 'ARPT_CD_3', 'ARPT_CD_4'];
  expect(sheets[2].rows.map((row) => row['컬럼 물리명'])).toEqual(columns);
  const keysIn = async () =>
    (await reopen(sheets, 'table-definition'))[0].edges.flatMap(({ data }) => data?.nameMaps ?? []);
  const keys = [{ 출발: '시발' }, { 도착: '종착' }, { 출발: '회항출발' }, { 도착: '회항도착' }];
  expect(await keysIn()).toEqual(keys);
  // Row 6 is 회항도착, the last of the four keys. The other three must stay as they were, and the
  // fourth must follow its new name.
  sheets[2].rows[6]['컬럼 논리명'] = '회항지';
  expect(await keysIn()).toEqual(keys.with(3, { 도착: '회항지' }));
});

test('tables of the same names keep their own columns and lines', async () => {
  const model = buildModel(
    { 고객: ['#번호', '이름'], '고객 (사본)': ['#코드'], 고객2: ['#순번', '전화'], 주문: ['#주문번호'] },
    [['고객2', '주문', 'NR']],
  );
  // Three tables now share the physical name. The next line makes the third equal to the first in
  // both names, so nothing in a row of columns tells these two apart but the place where it
  // stands.
  for (const { data } of model.nodes.slice(0, 3)) data.physicalName = 'CUSTOMER';
  model.nodes[2].data.entityName = '고객';
  const [copy] = await reopen(buildWorkbookSheets(model, 'table-definition'), 'table-definition');
  expect(copy.nodes.map(({ id }) => rowsOf(copy, id))).toEqual(
    model.nodes.map(({ id }) => rowsOf(model, id)),
  );
  // The line began at the third table. By its names it could as well begin at the first.
  expect(copy.edges[0].source).toBe(copy.nodes[2].id);
});

test('a table without columns gets some only when those of its name have theirs', async () => {
  const model = buildModel({ 가: [], 나: ['#번호', '이름'], 다: [], 라: ['#코드', '전화'] });
  // Four tables of one name, of which the first and the third have no columns.
  for (const { data } of model.nodes) Object.assign(data, { entityName: '고객', physicalName: '' });
  const sheets = buildWorkbookSheets(model, 'table-definition');
  const columns = sheets[2].rows;
  // Both rows are copies of 이름 and take over its id. With 1 and 2 under 컬럼 순서 they form a third
  // run of columns for 고객, behind those of the second and the fourth table.
  columns.push(
    { ...columns[1], '컬럼 순서': 1, '컬럼 논리명': '주소' },
    { ...columns[1], '컬럼 논리명': '비고' },
  );
  const [copy] = await reopen(sheets, 'table-definition');
  // The new run goes to the first table that had no columns. The third stays empty, as no run is
  // left for it.
  expect(copy.attrs.map(({ items }) => items.map(({ text }) => text).join())).toEqual([
    '주소,비고',
    '번호,이름',
    '',
    '코드,전화',
  ]);
});

test('the columns of a key may be numbered, and keep their order', async () => {
  const model = buildModel({ 상세: ['주문번호', '순번', '상품번호', '수량', '단가', '비고'] });
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // Positive whole numbers make an identifier, as a number or as text; 0, 1.5 and -1 don't. The 2
  // under 'Not Null' is no such numbering and makes nothing mandatory.
  for (const [i, PK] of [2, 1, '10', 0, 1.5, -1].entries())
    Object.assign(sheets[2].rows[i], { PK, 'Not Null': 2 });
  const [copy] = await reopen(sheets, 'table-definition');
  // 주문번호 is numbered 2 and still stands before 순번 with 1: the order of the rows counts.
  expect(copy.attrs[0].items.map(({ symbol, text }) => symbol + text).join(' ')).toBe(
    '#주문번호 #순번 #상품번호 o수량 o단가 o비고',
  );
});

test('the table definition keeps the precision of numbers, and lengths that can be sorted', async () => {
  const model = buildModel({ 상품: ['#번호', '세율', '단가'] });
  Object.assign(model.attrs[0].items[1], { dataType: 'NUMBER', dataLength: 7, dataPrecision: 4 });
  Object.assign(model.attrs[0].items[2], { dataType: 'NUMBER', dataLength: '10', dataPrecision: '' });
  const sheets = buildWorkbookSheets(model, 'table-definition');
  // A precision that is empty leaves the length a number, 10, although the model holds it as text.
  // Together with a precision it has to be the text "7,4".
  expect(sheets[2].rows.map((row) => row.길이)).toEqual(['', '7,4', 10]);
  // People type a point in place of the comma.
  sheets[2].rows.push(
    { '테이블 논리명': '상품', '컬럼 논리명': '할인율', '데이터 타입': 'NUMBER', 길이: 5.2 },
    { '테이블 논리명': '상품', '컬럼 논리명': '원가', '데이터 타입': 'NUMBER(15.2)' },
  );
  const [read] = await reopen(sheets, 'table-definition');
  // Whatever the cell held, lengths come back as texts: 5.2 is read as length 5 and precision 2,
  // and a size within the type counts as if it stood in the column for lengths.
  expect(read.attrs[0].items.slice(1)).toMatchObject([
    { dataType: 'NUMBER', dataLength: '7', dataPrecision: '4' },
    { dataType: 'NUMBER', dataLength: '10' },
    { dataType: 'NUMBER', dataLength: '5', dataPrecision: '2' },
    { dataType: 'NUMBER', dataLength: '15', dataPrecision: '2' },
  ]);
});

test.each([
  ['이름', '필수 확인', '이름\n필수 확인'],
  ['이름', '-', '이름'],
  ['-', '필수 확인', '필수 확인'],
  ['이름\n필수 확인', '필수 확인', '이름\n필수 확인'],
])('a column that says %j and remarks %j is described by %j', async (설명, 비고, expected) => {
  const sheets = buildWorkbookSheets(buildModel({ 고객: ['이름'] }), 'table-definition');
  // The definition has no column 비고 of its own; people add it. Its text goes below the
  // description, unless it is a mere dash or stands there already.
  Object.assign(sheets[2].rows[0], { 설명, 비고 });
  const [model] = await reopen(sheets, 'table-definition');
  expect(model.attrs[0].items[0].description).toBe(expected);
});

test('a table definition typed by hand is read as it is meant', async () => {
  // Names are given by one of their two columns, once as a number and once with blanks around it.
  // One row of the tables is a total without a name, and one column and one line belong to a table
  // that doesn't exist; none of these three may reach the model.
  const sheets: Sheet[] = [
    { name: '모델 개요', rows: [{ 모델명: '손으로', 프로젝트명: '영업' }] },
    {
      name: '테이블 목록',
      rows: [
        { 논리명: '고객', 물리명: 100 },
        { 물리명: 'ORD', 논리명: ' 주문 ' },
        { 물리명: 'X' },
        { 번호: '합계' },
      ],
    },
    {
      name: '컬럼 목록',
      rows: [
        { '테이블 물리명': 100, '컬럼 논리명': '번호', PK: 'Y', 'Not Null': 'N', 길이: 0, 비고: '참고' },
        { '테이블 논리명': '주문', '컬럼 논리명': '번호', 'Not Null': 'Y' },
        { '테이블 논리명': '주문', '컬럼 논리명': '금액' },
        { '테이블 논리명': '없음', '컬럼 논리명': '금액' },
        { '테이블 물리명': 'X', '컬럼 물리명': 'X_NO', PK: 'Y' },
        { '테이블 물리명': 'ORD', '컬럼 물리명': 'X_NO' },
      ],
    },
    {
      name: '관계 목록',
      rows: [
        { '부모 테이블 논리명': '고객', '자식 테이블 물리명': 'ORD', 'Null 허용': 'N' },
        { '부모 테이블 물리명': 'X', '자식 테이블 물리명': 'ORD' },
        { '부모 테이블 논리명': '고객', '자식 테이블 물리명': '없음' },
      ],
    },
  ];
  const [model] = await reopen(sheets, 'table-definition');
  expect(faultsOf(model)).toEqual([]);
  expect(model).toMatchObject({
    modelName: '손으로',
    projectNm: '영업',
    edges: [{ data: { isIdenRel: false } }, { data: { nameMaps: [{ X_NO: 'X_NO' }] } }],
  });
  // A table with a physical name alone uses it as its logical one, too. Positions aren't in the
  // sheets, so the tables are set side by side, 300 apart.
  expect(model.nodes.map(({ data, position }) => [data.entityName, position.x])).toEqual([
    ['고객', 100],
    ['주문', 400],
    ['X', 700],
  ]);
  // PK makes the column an identifier despite the N under 'Not Null', and a length of 0 stays "0"
  // and isn't taken for an empty cell.
  expect(model.attrs[0].items).toMatchObject([{ symbol: '#', dataLength: '0', description: '참고' }]);
  // 주문 has a column of the same name as the identifier of 고객, which becomes the key although the
  // row of the line has no label.
  expect(model.attrs[1].items).toMatchObject([
    { edgeId: [model.edges[0].id] },
    { text: '금액', symbol: 'o' },
    { text: 'X_NO' },
  ]);
  // The N under 'Null 허용' makes the parent mandatory, and the marker at the end of the line says
  // so.
  expect(model.edges[0].data?.markerEnd).toBe('_OneOrMore');
});

/**
 * Keeps the warnings and expects nothing, unlike `reopen`. Tests further up may use it, too, since
 * their bodies run after the whole module has been evaluated.
 */
const reread = async (sheets: Sheet[]) =>
  readModels(await readWorkbook(new Blob([await writeWorkbook(sheets)])));

test('what people add to a table definition arrives, also without the name of its model', async () => {
  const sheets = buildWorkbookSheets(company(), 'table-definition');
  const [overviews, tables, columns, lines] = sheets.map(({ rows }) => rows);
  // Only the overview is renamed; the other rows still say 인사. With a single model in the workbook
  // they can belong to no other.
  overviews[0].모델명 = '새 인사';
  tables.push({ 논리명: '지점' });
  columns.push(
    { '테이블 논리명': '지점', '컬럼 논리명': '지점번호', PK: 'y' },
    { '테이블 논리명': '직원', '컬럼 논리명': '지점번호' },
  );
  // Neither the word behind 비식별 nor the lack of ids and a label may disturb the line; both tables
  // have a column 지점번호, by which it finds its key.
  lines.push({ '부모 테이블 논리명': '지점', '자식 테이블 논리명': '직원', '관계 유형': '비식별 관계' });
  const { models, warnings } = await reread(sheets);
  expect(warnings).toEqual([]);
  expect(models.map(({ modelName, nodes, edges }) => [modelName, nodes.length, edges.length])).toEqual([
    ['새 인사', 4, 5],
  ]);
  expect(models[0].edges[4].data?.nameMaps).toEqual([{ 지점번호: '지점번호' }]);
});

test('people write titles above the headings, types with their lengths, and columns of their own', async () => {
  const sheets = buildWorkbookSheets(company(), 'table-definition');
  // 담당자 has no place in a model, so it is dropped with a warning, while the type is taken apart
  // into its name, length and precision.
  Object.assign(sheets[2].rows[0], { '데이터 타입': 'NUMBER(10, 2)', 담당자: '김' });
  // Above the headings come a title and an empty row. The cells get their positions as names, and
  // the writer adds no heading, so the real headings are found in the third row of the sheet.
  const titled = sheets.map(({ name, rows }) => ({
    name,
    rows: [[`인사 시스템 ${name}`], [], ...toTable(rows)].map((cells) => ({ ...cells })),
    hasHeading: false,
  }));
  const { models, warnings } = await reread(titled);
  expect(warnings).toEqual(['[컬럼 목록] 모델에 담을 곳이 없어 제외되는 컬럼: 담당자']);
  expect(models[0].edges).toHaveLength(4);
  const type = { dataType: 'NUMBER', dataLength: '10', dataPrecision: '2' };
  expect(models[0].attrs[0].items[0]).toMatchObject(type);
});

test('among several models a row without a name belongs to the model of the row above', async () => {
  const sheets = buildMultiModelSheets([company(), { ...company(), modelName: '급여' }], 'table-definition');
  const [, tables, columns] = sheets.map(({ rows }) => rows);
  // The first three tables belong to 인사, so this row stands at the end of that model, and the one
  // pushed next follows 급여.
  tables.splice(3, 0, { 논리명: '지점' });
  tables.push({ 논리명: '수당' });
  // Nothing stands above the first row, so it has to fall to the first model.
  columns.unshift({ '테이블 논리명': '직원', '컬럼 논리명': '전화' });
  columns.push({ '테이블 논리명': '수당', '컬럼 논리명': '금액' });
  const { models, warnings } = await reread(sheets);
  expect(warnings).toEqual([]);
  const added = models.map((model) =>
    model.attrs
      .flatMap(({ items }) => items.map(({ text }) => text))
      .filter((text) => /전화|금액/.test(text)),
  );
  expect(models.map(({ modelName, nodes }) => [modelName, nodes.at(-1)?.data.entityName])).toEqual([
    ['인사', '지점'],
    ['급여', '수당'],
  ]);
  expect(added).toEqual([['전화'], ['금액']]);
});

test('a model of several keeps its tables when it is renamed in the overview alone', async () => {
  const models = [company(), { ...company(), modelName: '급여', projectNm: '인사 개편' }];
  for (const format of ['standard', 'table-definition'] as const) {
    const sheets = buildMultiModelSheets(models, format);
    // The second row of the overview is the second model. Its tables, columns and lines still bear
    // the name 급여, and they must follow it to the new name instead of being left out.
    sheets[0].rows[1][format === 'standard' ? 'modelName' : '모델명'] = '보수';
    const content = await reread(sheets);
    expect(
      content.models.map(({ modelName, projectNm, edges }) => [modelName, projectNm, edges.length]),
    ).toEqual([
      ['인사', '', 4],
      ['보수', '인사 개편', 4],
    ]);
  }
});

test('columns keep their order and lines their keys when the sheet is sorted by something else', async () => {
  const model = buildModel(
    { 상세: ['#주문번호', '#순번', '#상품번호', '수량'], 반품: ['#반품번호', '사유'] },
    [['상세', '반품', 'NR']],
  );
  const sheets = buildWorkbookSheets(model, 'table-definition');
  const columns = sheets[2].rows;
  columns.splice(4, 0, { '테이블 논리명': '상세', '컬럼 논리명': '비고' });
  // Sorting by name mixes the columns of both tables and takes the identifiers out of their order.
  // 컬럼 순서 still holds their old places.
  columns.sort((a, b) => String(a['컬럼 논리명']).localeCompare(String(b['컬럼 논리명']), 'ko'));
  const [sorted] = (await reread(sheets)).models;
  const keysIn = ({ edges }: ModelRecord) => edges[0].data?.nameMaps;
  expect(rowsOf(sorted, sorted.nodes[1].id)).toEqual(rowsOf(model, '반품'));
  // 비고 was typed without a number, so its place is left open and isn't compared.
  expect(rowsOf(sorted, sorted.nodes[0].id).filter((row) => !row.includes('비고'))).toEqual(
    rowsOf(model, '상세'),
  );
  expect(keysIn(sorted)).toEqual(keysIn(model));
  // Who moves rows by hand means it.
  const moved = buildWorkbookSheets(model, 'table-definition');
  // Moves 상품번호 to the top, so that the numbers in 컬럼 순서 begin with 3, 1, 2. Here the place of the
  // row wins over its number.
  moved[2].rows.unshift(...moved[2].rows.splice(2, 1));
  const [copy] = (await reread(moved)).models;
  expect(rowsOf(copy, copy.nodes[0].id)[0]).toBe('#상품번호');
  expect(Object.assign({}, ...(keysIn(copy) ?? []))).toEqual(Object.assign({}, ...(keysIn(model) ?? [])));
});

test('an identifier that is renamed in the attributes of a backup keeps its keys, and a key its identifier', async () => {
  const sheets = buildWorkbookSheets(company(), 'standard');
  const attributes = sheets[2].rows;
  // The first match is the identifier in 부서 itself. The key of that name in 직원 keeps it, so the
  // line from 부서 to 직원 must come back with two different names.
  Object.assign(attributes.find((row) => row.text === '부서ID')!, { text: '부서번호' });
  Object.assign(attributes.find((row) => row.text === '승인직원ID')!, { text: '승인자' });
  const [{ edges }] = (await reread(sheets)).models;
  // The names of the keys are also stored with the lines, in their dataJson, and are out of date
  // there after the change; the lines must come back with the new ones.
  expect(edges.map(({ data }) => data?.nameMaps)).toEqual([
    [{ 부서번호: '상위부서ID' }],
    [{ 부서번호: '부서ID' }],
    [{ 직원ID: '직원ID' }],
    [{ 직원ID: '승인자' }],
  ]);
});

test('attributes that are added to a backup, or become identifiers there, get their signs', async () => {
  const sheets = buildWorkbookSheets(buildModel({ 고객: ['#번호', '이름'] }), 'standard');
  const attributes = sheets[2].rows;
  // Only the flag is changed; the cell with the sign still holds the old one, and the pushed row
  // has none. The flags decide in both cases.
  attributes[1].isIdentifier = true;
  attributes.push({ entityId: attributes[0].entityId, text: '비고' });
  const [model] = (await reread(sheets)).models;
  expect(model.attrs[0].items.map(({ symbol }) => symbol)).toEqual(['#', '#', 'o']);
});

test('numbers and flags of a backup count also as texts', async () => {
  const sheets = buildWorkbookSheets(company(), 'standard');
  const columns = /^(x|y|selected|(is|null)[A-Z]\w+|measured\w+)$/;
  const read = async () => contentOf((await reread(sheets)).models[0]);
  // Read before the cells are changed, so the result with texts is compared to that with real
  // numbers and flags.
  const expected = await read();
  for (const row of sheets.flatMap(({ rows }) => rows)) {
    for (const column of Object.keys(row).filter((name) => columns.test(name))) {
      // Flags become "TRUE" and "FALSE", numbers their digits. The text "FALSE" must not pass for
      // a yes, as any text that isn't empty would in a plain check.
      row[column] = String(row[column]).toUpperCase();
    }
  }
  expect(await read()).toEqual(expected);
});

test('rows that belong to no table or model of the workbook are named', async () => {
  const models = [company(), { ...company(), modelName: '급여' }];
  const sheets = buildMultiModelSheets(models, 'table-definition');
  const [, tables, columns, lines] = sheets.map(({ rows }) => rows);
  // Renames 직원 of the first model in the list of tables alone. Its columns and lines still use the
  // old name, so they belong to nothing.
  Object.assign(tables[1], { 논리명: '사원' });
  // The first row has no name, so nothing is lost with it and it isn't reported. The second
  // belongs to an unknown model, the third to a known model but to no table.
  columns.push(
    { 번호: 99 },
    { 모델명: '총무', '컬럼 논리명': '비품명' },
    { 모델명: '급여', '컬럼 논리명': '금액' },
  );
  // Leaves three lines of 인사: 부서 to itself and the two that touch 직원, which are the ones to be
  // reported.
  lines.length = 3;
  expect((await reread(sheets)).warnings).toEqual([
    '[컬럼 목록] 없는 모델 "총무"의 행 1개 제외: 비품명',
    '[컬럼 목록] 없는 테이블 "직원"의 행 2개 제외: 직원ID, 부서ID',
    '[관계 목록] 없는 테이블 "직원"의 행 2개 제외: 부서 → 직원, 직원 → 발령',
    '[컬럼 목록] 테이블명이 없는 행 1개 제외: 금액',
  ]);

  const backup = buildWorkbookSheets(company(), 'standard');
  // Removes the box of 부서 from a backup, while its three attributes and two lines remain.
  // Attributes and lines give one warning each.
  backup[1].rows.splice(0, 1);
  const { warnings } = await reread(backup);
  expect(warnings).toHaveLength(2);
  expect(warnings[0]).toBe('[Attrs] 없는 테이블 "부서"의 행 3개 제외: 부서ID, 부서명, 상위부서ID');
});

test('names changed in a backup arrive, also those that were emptied', async () => {
  const model = buildModel({ 고객: ['#번호'], 주문: ['#번호'] });
  for (const { data } of model.nodes) {
    Object.assign(data, { physicalName: 'OLD', entityDescription: '옛 설명' });
  }
  const sheets = buildWorkbookSheets(model, 'standard');
  const [customer, order] = sheets[1].rows;
  // An emptied description arrives as empty, but the emptied logical name below must not: there
  // the old one, 주문, stays.
  Object.assign(customer, { entityName: '거래처', physicalName: 'CLIENT', entityDescription: undefined });
  Object.assign(order, { entityName: undefined });
  const dataOf = async () => (await reread(sheets)).models[0].nodes.map(({ data }) => data);
  expect(await dataOf()).toMatchObject([
    { entityName: '거래처', physicalName: 'CLIENT', entityDescription: '' },
    { entityName: '주문', physicalName: 'OLD', entityDescription: '옛 설명' },
  ]);
  // A column that somebody has deleted empties nothing.
  for (const row of sheets[1].rows) delete row.physicalName;
  // The cells said CLIENT and OLD before the column went. The old name now comes from dataJson,
  // into which `nodeRow` writes the whole data of a box.
  expect(await dataOf()).toMatchObject([{ physicalName: 'OLD' }, { physicalName: 'OLD' }]);
});

// Numbers, flags, blanks, upper and lower case, signs and PK joined with something else are all
// read as ticks. An identifier becomes mandatory along with it, though the definition was written
// for an ordinary column.
test.each([1, true, ' TRUE ', ...'Y y Yes 예 O o ○ ✓ V PK PK2 PK/FK PK,FK'.split(' ')])(
  '%j in a column of ticks is a yes',
  async (yes) => {
    const sheets = buildWorkbookSheets(buildModel({ 고객: ['이름'] }), 'table-definition');
    sheets[2].rows[0].PK = yes;
    const { models, warnings } = await reread(sheets);
    expect(models[0].attrs[0].items).toMatchObject([{ symbol: '#', isIdentifier: true, isNotNull: true }]);
    expect(warnings).toEqual([]);
  },
);

test('a mark means what its column asks for, and one that says nothing is named', async () => {
  // Each mark is also the name of the column that bears it, so the expected text shows which ones
  // made their column mandatory.
  const marks = ['NN', 'NOT NULL', '필수', 'NULL', 'N', '미정'];
  const sheets = buildWorkbookSheets(buildModel({ 고객: ['#번호'], 주문: marks }), 'table-definition');
  const [, , columns, lines] = sheets.map(({ rows }) => rows);
  for (const [i, mark] of marks.entries()) columns[i + 1]['Not Null'] = mark;
  // Begins with PK but says the opposite, so it must be read as no and be named in a warning.
  columns[1].PK = 'PK 아님';
  // The same words that mean yes under 'Not Null' mean no under 'Null 허용': the line must have a
  // parent.
  lines.push({ '부모 테이블 논리명': '고객', '자식 테이블 논리명': '주문', 'Null 허용': 'NOT NULL' });
  const { models, warnings } = await reread(sheets);
  expect(rowsOf(models[0], models[0].nodes[1].id).join(' ')).toBe('*NN *NOT NULL *필수 NULL N 미정');
  expect(models[0].edges[0].data).toMatchObject({ nullCheck: false });
  // A mark that is understood as no, such as N or NULL, gives no warning. The last warning is due
  // to the line typed above, for which 주문 has no key.
  expect(warnings).toEqual([
    '[컬럼 목록] 알 수 없어 "N"으로 읽는 "PK" 표시: PK 아님 (1개)',
    '[컬럼 목록] 알 수 없어 "N"으로 읽는 "Not Null" 표시: 미정 (1개)',
    '[관계 목록] 키 컬럼을 찾지 못한 관계 1개: 고객 → 주문. ' +
      '레이블에 키 컬럼의 논리명을 부모 식별자 순서대로 적으면 연결됩니다 (예: "회사코드, 거래처코드")',
  ]);
});

test('many tables of a definition stand in rows, not in one that no screen can show', async () => {
  const names = Array.from({ length: 20 }, (_, i) => `표${i}`);
  const model = buildModel(Object.fromEntries(names.map((name) => [name, ['#번호']])), [['표0', '표9']]);
  const [{ nodes }] = await reopen(buildWorkbookSheets(model, 'table-definition'), 'table-definition');
  expect(new Set(nodes.map(({ position }) => `${position.x} ${position.y}`)).size).toBe(20);
  // At the distance of 300 seen above, 20 tables in one row would reach 100 + 19 * 300 = 5800.
  expect(Math.max(...nodes.map(({ position }) => position.x))).toBeLessThan(2500);
});

/**
 * Sheets with headings but no rows. The columns are given by name because there are no rows from
 * which they could be taken.
 */
const headings = (sheets: Record<string, string[]>): Sheet[] =>
  Object.entries(sheets).map(([name, columns]) => ({
    name,
    rows: [],
    columns: columns.map((column) => ({ name: column })),
  }));

// Each case names the sheets and headings of the workbook, the layout that is asked for, if any,
// and the part of the answer that explains the refusal. A table may be named by either of its
// names, so the last case reports those two headings as one alternative.
test.each<[string, Record<string, string[]>, ExcelFormat | undefined, Partial<WorkbookContent>]>([
  [
    'neither layout',
    { Nodes: ['entityId'] },
    undefined,
    { format: undefined, warnings: ['인식할 수 없는 엑셀 형식입니다.'] },
  ],
  [
    'the other layout',
    { '모델 개요': ['모델명'] },
    'standard',
    { missingSheets: ['Nodes', 'Attrs', 'Edges'] },
  ],
  [
    'a sheet deleted',
    {
      '모델 개요': ['모델명'],
      '테이블 목록': ['논리명', '물리명'],
      '컬럼 목록': ['테이블 논리명', '컬럼 논리명'],
    },
    undefined,
    { format: 'table-definition', missingSheets: ['관계 목록'] },
  ],
  [
    'columns missing',
    { '모델 개요': [], '테이블 목록': ['논리명'], '컬럼 목록': ['PK'], '관계 목록': [] },
    undefined,
    {
      missingColumns: [
        { sheet: '테이블 목록', columns: ['물리명'] },
        { sheet: '컬럼 목록', columns: ['테이블 물리명 또는 테이블 논리명', '컬럼 논리명'] },
      ],
    },
  ],
])('a workbook with %s is refused and says why', async (_, sheets, layout, expected) => {
  const workbook = await readWorkbook(new Blob([await writeWorkbook(headings(sheets))]));
  // Layout problems come back as an answer without models; nothing is thrown.
  expect(readModels(workbook, layout)).toMatchObject({ isValid: false, models: [], ...expected });
});

test('a backup needs boxes, and entities need their ids', async () => {
  const backup = async (rows: Sheet['rows']) => {
    // The headings are given even when there are no rows, so the layout is complete and only the
    // content can be at fault.
    const sheets = [{ name: 'Nodes', rows, columns: [{ name: 'entityId' }, { name: 'entityName' }] }];
    return readWorkbook(new Blob([await writeWorkbook([...sheets, ...headings({ Attrs: [], Edges: [] })])]));
  };
  const empty = await backup([]);
  // Faults in the content are thrown, unlike a wrong layout, so callers have to handle both ways.
  expect(() => readModels(empty)).toThrow('노드 데이터가 없습니다.');
  // A row with a name but no entityId: attributes refer to their box by that id, so a name can't
  // stand in for it.
  const nameless = await backup([{ entityName: '고객' }]);
  expect(() => readModels(nameless)).toThrow('entityId 필드가 누락된 엔티티 노드가 있습니다.');
});
