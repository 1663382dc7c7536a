/*
 * Follows a model into sheets, on into the bytes of a workbook and back into rows. The first tests
 * build sheets from a small fixture and compare their rows directly, so a wrong column shows up
 * without any file in between. Later ones send sheets through the writer, then either read them
 * back with our own reader, which returns nothing but values, or open the bytes with the
 * spreadsheet library to see formats, widths and heights. The last kind of input is made by the
 * library or from raw bytes, for workbooks that our writer did not produce.
 */
import * as XLSX from '@e965/xlsx';
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { createNewImageNode, createNewMemoNode } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { buildMultiModelSheets, buildWorkbookSheets } from './buildWorkbookSheets';
import { readWorkbook, recordsOf } from './readWorkbook';
import { CELL_TEXT_LIMIT, type ExcelFormat, type Sheet, toTable } from './sheets';
import { writeWorkbook } from './writeWorkbook';

const position = { x: 1, y: 2 };

/**
 * A function, because tests push nodes and change lines in what they get; one shared model would
 * carry these changes into the next test. "#" marks a key column, and a physical name follows the
 * colon. The second line, "NR", is the non-identifying one.
 */
const shop = () =>
  buildModel(
    { 고객: ['#고객ID:CUST_ID', '이름'], 주문: ['#주문번호'] },
    [
      ['고객', '주문'],
      ['고객', '주문', 'NR'],
    ],
    { modelName: '쇼핑', projectNm: '영업' },
  );

/**
 * Joins the column names in the order in which the fields first occur in the rows. The sheet's own
 * `columns` are not passed on, so a column that no row fills is missing here.
 */
const headOf = (sheets: Sheet[], name: string): string =>
  toTable(sheets.find((sheet) => sheet.name === name)?.rows ?? [])[0]?.join(' ') ?? '';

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
    '번호 모델명 테이블 논리명 테이블 물리명 컬럼 순서 컬럼 논리명 컬럼 물리명 데이터 타입 길이 PK Not Null 기본값 설명 컬럼 ID',
  ],
  [
    'table-definition',
    '관계 목록',
    '번호 모델명 관계 ID 부모 테이블 논리명 부모 테이블 물리명 자식 테이블 논리명 자식 테이블 물리명 관계 유형 Null 허용 레이블 키 컬럼 ID',
  ],
])('the %s layout has in "%s" the columns %s', (format, name, expected) => {
  const sheets = buildWorkbookSheets(shop(), format);
  expect(headOf(sheets, name)).toBe(expected);
  const several = buildMultiModelSheets([shop(), shop()], format);
  // The workbook of several models puts the model name first, so it must go from its old place
  // further on. The lookbehind wants a space before it: "번호 모델명 테이블 ID" becomes "번호 테이블 ID", and a
  // heading without the column stays as it is.
  const others = expected.replace(/(?<= )모델명 /, '');
  expect(headOf(several, name)).toBe(name === 'Model' ? expected : `모델명 ${others}`);
  expect(several.map((sheet) => sheet.rows.length)).toEqual(sheets.map((sheet) => sheet.rows.length * 2));
});

test('the backup keeps memos, pictures, nested fields and what a line is', () => {
  const model = shop();
  const memo = createNewMemoNode({ position, content: '참고' });
  model.nodes.push(memo, createNewImageNode({ position }));
  model.attrs[0].items[1].style = { bold: true };
  // The kind alone is set and the flag taken away, so the false expected below has to be derived
  // from "NR".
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
  model.edges[1].data!.nullCheck = true;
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
  // The short first row takes column A for its own field, so `formula` lands in B, and below the
  // heading and that row its cell is B3.
  const bytes = await writeWorkbook([{ name: 'A & B', rows: [{ first: 1 }, row] }]);
  const [, read] = recordsOf((await readWorkbook(new Blob([bytes]))).get('A & B')!);
  // An undefined field gets no column and does not come back; the control character in `bell` is
  // dropped on writing.
  const { none, ...others } = row;
  expect(read).toEqual({ ...others, bell: 'ab' });
  const { B3 } = XLSX.read(bytes).Sheets['A & B'];
  expect(B3).toMatchObject({ t: 's', v: '=1+1' });
  expect(B3.f).toBeUndefined();
});

test.each<[ExcelFormat, string, string[]]>([
  ['standard', 'Attrs', []],
  ['table-definition', '컬럼 목록', ['컬럼 ID']],
])('a default value typed as 01 stays one, and only ids are hidden (%s)', async (layout, name, hidden) => {
  const model = shop();
  for (const item of model.attrs[0].items) Object.assign(item, { defaultValue: '01', description: '가\n나' });
  // The model column moves the others to the right, so the place of the text column is compared
  // with where the "01" cells were found instead of a fixed index.
  for (const sheets of [buildWorkbookSheets(model, layout), buildMultiModelSheets([model], layout)]) {
    const { Sheets } = XLSX.read(await writeWorkbook(sheets), { cellNF: true, cellStyles: true });
    const { '!cols': columns = [], ...cells } = Sheets[name];
    const texts = Object.keys(cells).filter((place) => cells[place].z === '@');
    expect(texts.map((place) => cells[place].v)).toEqual(['01', '01']);
    // The format of the column is what new rows and empty cells go by.
    const styled = columns.flatMap((column, i) => ('style' in column && column.style !== '0' ? i : []));
    expect(styled).toEqual([XLSX.utils.decode_cell(texts[0]).c]);
    const headings = columns.flatMap((column, i) =>
      column.hidden ? cells[XLSX.utils.encode_cell({ r: 0, c: i })].v : [],
    );
    expect(headings).toEqual(hidden);
  }
});

test('a text too long for a cell goes on in the next column', async () => {
  // The emoji takes two places, and the limit of 32,767 would fall between them. So the first part
  // ends one early at 32,766, the second holds the emoji and 32,765 letters, and the third the
  // last 2. Reading joins them because a part of 32,766 already counts as full.
  const picture = `${'x'.repeat(CELL_TEXT_LIMIT - 1)}😀${'y'.repeat(CELL_TEXT_LIMIT)}`;
  // "id (2)" looks like a continuation, but 7 is not a full text, so it must stay a column of its
  // own.
  const row = { dataJson: picture, id: 7, 'id (2)': 8 };
  const bytes = await writeWorkbook([{ name: 'Nodes', rows: [row] }]);
  const cells = (await readWorkbook(new Blob([bytes]))).get('Nodes')!;
  expect(cells[0]).toEqual(['dataJson', 'dataJson (2)', 'dataJson (3)', 'id', 'id (2)']);
  expect(recordsOf(cells)).toEqual([row]);
});

test('a sheet can be a heading alone, or notes without one', async () => {
  const columns = [{ name: '단어명', width: 20 }, { name: '물리명' }];
  const bytes = await writeWorkbook([
    { name: '양식', rows: [], columns },
    { name: '요약', rows: [{ A: '단어 사전' }, {}, { A: '수', B: 3 }], hasHeading: false },
  ]);
  const book = await readWorkbook(new Blob([bytes]));
  expect(book.get('양식')).toEqual([['단어명', '물리명']]);
  expect(book.get('요약')).toEqual([['단어 사전'], [], ['수', 3]]);
  const [wide] = XLSX.read(bytes, { cellStyles: true }).Sheets.양식['!cols']!;
  expect(wide.width).toBe(20);
});

test.each(['xlsx', 'biff8'] as const)(
  'a workbook typed by hand (%s) is read as its cells show it',
  async (bookType) => {
    const sheet = XLSX.utils.aoa_to_sheet([
      ['기본값', '길이'],
      [new Date(Date.UTC(2024, 0, 5)), 10],
      [null, true],
    ]);
    // An error cell reads as empty, which leaves its row without content and drops it from the
    // records.
    sheet.A4 = { t: 'e', v: 42 };
    // Below 1 there is only a time of day: 0.375 × 24 = 9, written in full as "09:00:00" whatever
    // the cell's own format.
    sheet.A5 = { t: 'n', v: 0.375, z: 'h:mm' };
    // The two cells set by hand lie below the range the library worked out, and it writes only
    // what the range covers. Reaching to XFD also makes the sheet claim far more columns than it
    // fills.
    sheet['!ref'] = 'A1:XFD5';
    const tables = XLSX.utils.aoa_to_sheet([
      ['테이블', '컬럼'],
      ['고객', '번호'],
      [null, '이름'],
      [],
      ['주문', '번호'],
    ]);
    // Covers the blank fourth row too. That row has no cell of its own, so it is not filled and
    // yields no record, while "이름" gets "고객".
    tables['!merges'] = [XLSX.utils.decode_range('A2:A4')];
    const bytes = XLSX.write(
      { SheetNames: ['표', '목록'], Sheets: { 표: sheet, 목록: tables } },
      { type: 'array', bookType },
    );
    const book = await readWorkbook(new Blob([bytes]));
    expect(recordsOf(book.get('목록')!).map((row) => row.테이블)).toEqual(['고객', '고객', '주문']);
    expect(recordsOf(book.get('표')!)).toEqual([
      { 기본값: '2024-01-05', 길이: 10 },
      { 길이: true },
      { 기본값: '09:00:00' },
    ]);
  },
);

// The cases stop at different points: no bytes, a wrong signature, a right signature with nothing
// usable behind it, and an archive that is no workbook. The zeros pack small but pass the limit of
// 200,000,000 while they unpack, and that message must not be replaced by the general one.
test.each<[string, BlobPart, string]>([
  ['nothing', '', '빈 파일입니다.'],
  ['a text', '모델명,설명', '엑셀 파일이 아니거나 손상된 파일입니다.'],
  ['half a workbook', 'PK\u0003\u0004…', '엑셀 파일이 아니거나 손상된 파일입니다.'],
  ['some other archive', zipSync({ 'a.txt': new Uint8Array(9) }), '엑셀 파일이 아니거나 손상된 파일입니다.'],
  [
    'a packed bomb',
    zipSync({ 'xl/workbook.xml': new Uint8Array(250_000_000) }),
    '압축을 풀면 너무 큰 파일입니다.',
  ],
])('%s is refused with a reason', async (_, content, message) => {
  await expect(readWorkbook(new Blob([content]))).rejects.toThrow(message);
});

test('a row is as high as the lines of its longest text', async () => {
  const columns = [{ name: '설명', width: 20 }];
  // Fifteen Hangul letters are about 30 wide and break once in a column of 20; with "끝" that makes
  // three lines, as high as the first text. The single line gets no height.
  const rows = ['성별 코드\nM: 남자\nF: 여자', '한 줄', `${'가'.repeat(15)}\n끝`].map((설명) => ({ 설명 }));
  const { Sheets } = XLSX.read(await writeWorkbook([{ name: '가', rows, columns }]), { cellStyles: true });
  expect(Array.from(Sheets.가['!rows'] ?? [], (row) => row?.hpt)).toEqual([undefined, 42, undefined, 42]);
});

test('cells can have looks of their own, and rows a height', async () => {
  const red = { isBold: true, size: 9, color: 'FF1D4ED8', fill: 'FFFF0000', border: 'FFD0D0D0' };
  const sheet: Sheet = {
    name: '가',
    hasHeading: false,
    rows: [{ a: 1, b: 2 }],
    looks: [[undefined, red]],
    rowHeights: [25],
  };
  const { Sheets } = XLSX.read(await writeWorkbook([sheet]), { cellStyles: true });
  expect([Sheets.가.A1.s.patternType, Sheets.가.B1.s.fgColor.rgb]).toEqual(['none', 'FF0000']);
  expect(Sheets.가['!rows']?.[0].hpt).toBe(25);
});
