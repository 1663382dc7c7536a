import * as XLSX from '@e965/xlsx';
import { expect, test } from 'vitest';
import { createNewImageNode, createNewMemoNode } from '@/model/records/nodes';
import { buildModel, lineOf } from '../../../test/buildModel';
import { buildMultiModelSheets, buildWorkbookSheets } from './buildWorkbookSheets';
import { CELL_TEXT_LIMIT, type ExcelFormat, type Sheet, toTable } from './sheets';
import { writeWorkbook } from './writeWorkbook';

const position = { x: 1, y: 2 };

const shop = () =>
  buildModel(
    { 고객: ['#고객ID:CUST_ID', '이름'], 주문: ['#주문번호'] },
    [
      ['고객', '주문'],
      ['고객', '주문', 'NR'],
    ],
    { modelName: '쇼핑', projectNm: '영업' },
  );

const headOf = (sheets: Sheet[], name: string): string =>
  toTable(sheets.find((sheet) => sheet.name === name)?.rows ?? [])[0]?.join(' ') ?? '';

async function reopen(sheets: Sheet[]): Promise<XLSX.WorkBook> {
  return XLSX.read(await writeWorkbook(sheets), { type: 'array' });
}

test.each<[ExcelFormat, string, string]>([
  ['standard', 'Model', 'modelName mdlrmdlId dgrmVerNo key modelDescription projectNm openMethod'],
  [
    'standard',
    'Nodes',
    'id type entityType entityId entityName entityDescription physicalName x y dataJson measuredWidth measuredHeight',
  ],
  [
    'table-definition',
    '모델 개요',
    '프로젝트명 모델명 모델 설명 총 테이블 수 총 컬럼 수 총 관계 수 메모 수 작성일',
  ],
  ['table-definition', '테이블 목록', '번호 모델명 테이블 ID 논리명 물리명 설명 컬럼 수 PK 수 관계 수'],
  [
    'table-definition',
    '컬럼 목록',
    '번호 모델명 테이블 논리명 테이블 물리명 컬럼 순서 컬럼 논리명 컬럼 물리명 데이터 타입 길이 PK Not Null 기본값 설명',
  ],
  [
    'table-definition',
    '관계 목록',
    '번호 모델명 관계 ID 부모 테이블 논리명 부모 테이블 물리명 자식 테이블 논리명 자식 테이블 물리명 관계 유형 Null 허용 레이블',
  ],
])('the %s layout has in "%s" the columns %s', (format, name, expected) => {
  const sheets = buildWorkbookSheets(shop(), format);
  expect(headOf(sheets, name)).toBe(expected);
  const several = buildMultiModelSheets([shop(), shop()], format);
  const others = expected.replace(/(?<= )모델명 /, '');
  expect(headOf(several, name)).toBe(name === 'Model' ? expected : `모델명 ${others}`);
  expect(several.map((sheet) => sheet.rows.length)).toEqual(sheets.map((sheet) => sheet.rows.length * 2));
});

test('the backup keeps memos, pictures, nested fields and what a line is', () => {
  const model = shop();
  const memo = createNewMemoNode({ position, content: '참고' });
  model.nodes.push(memo, createNewImageNode({ position }));
  model.attrs[0].items[1].style = { bold: true };
  Object.assign(model.edges[0].data!, { relType: 'NR', isIdenRel: undefined });
  const [, { rows: nodes }, { rows: attrs }, { rows: edges }] = buildWorkbookSheets(model, 'standard');
  expect(nodes[2]).toEqual({
    id: memo.id,
    type: 'memoNode',
    x: 1,
    y: 2,
    dataJson: JSON.stringify(memo.data),
  });
  expect(nodes[3]).toMatchObject({ type: 'imageNode', entityId: '', entityName: '', x: 1 });
  expect(attrs[1]).toMatchObject({ entityId: '고객', text: '이름', symbol: 'o', styleJson: '{"bold":true}' });
  expect(edges[0]).toMatchObject({ relType: 'NR', isIdenRel: false, isConfirmed: true });
  expect(edges[1]).toMatchObject({ relType: 'NR', isIdenRel: false, markerEnd: '..ZeroOneOrMore' });
  expect(JSON.parse(String(edges[1].dataJson))).toMatchObject({ nameMaps: [{ 고객ID: '고객ID' }] });
  expect(edges[1]).not.toHaveProperty('data');
});

test('the table definition counts and names what the model holds', () => {
  const model = shop();
  lineOf(model, '고객', '주문').data!.nullCheck = false;
  model.nodes.push(createNewMemoNode({ position }));
  const [overview, tables, columns, lines] = buildWorkbookSheets(model, 'table-definition');
  expect(overview.rows[0]).toMatchObject({
    프로젝트명: '영업',
    '총 테이블 수': 2,
    '총 관계 수': 2,
    '메모 수': 1,
  });
  expect(overview.rows[0].작성일).toMatch(/^\d{4}\. \d{1,2}\. \d{1,2}\.$/);
  expect(tables.rows[0]).toMatchObject({ 논리명: '고객', '컬럼 수': 2, 'PK 수': 1, '관계 수': 2 });
  expect(columns.rows[0]).toMatchObject({ 번호: 1, '컬럼 순서': 1, '컬럼 물리명': 'CUST_ID', PK: 'Y' });
  expect(lines.rows.map((row) => [row['관계 유형'], row['Null 허용']])).toEqual([
    ['식별', 'N'],
    ['비식별', 'Y'],
  ]);
});

test('cells keep their kind and every character', async () => {
  const row = {
    formula: '=1+1',
    mark: '<b>&"줄\n바꿈"\r_x000D_ 😀 끝 ',
    number: 0.5,
    yes: true,
    no: false,
    none: undefined,
    bell: 'a\u0007b',
  };
  const book = await reopen([{ name: 'A & B', rows: [{ first: 1 }, row] }]);
  const [, cells] = XLSX.utils.sheet_to_json<typeof row>(book.Sheets['A & B']);
  expect(cells).toEqual({ ...row, none: undefined, bell: 'ab' });
  expect(book.Sheets['A & B'].B3).toMatchObject({ t: 's', v: '=1+1' });
  expect(book.Sheets['A & B'].B3.f).toBeUndefined();
});

test('a text too long for a cell goes on in the next column', async () => {
  const picture = `${'x'.repeat(CELL_TEXT_LIMIT - 1)}😀${'y'.repeat(CELL_TEXT_LIMIT)}`;
  const book = await reopen([{ name: 'Nodes', rows: [{ dataJson: picture, id: 7 }] }]);
  const [row] = XLSX.utils.sheet_to_json<Record<string, string>>(book.Sheets.Nodes);
  expect(row.dataJson + row['dataJson (2)'] + row['dataJson (3)']).toBe(picture);
  expect(row.id).toBe(7);
});
