/*
 * Checks the script text, the name check and the base information rows derived from one export
 * table. Each test gets its table from `tableOf` and then switches parts of the script on or off
 * through the two option sets, so that an expected text holds just the parts under test.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { checkExportNames } from './checkExportNames';
import { buildBaseInfoRows, buildEntityDdlPreview, buildEntityExportTable } from './entityExport';

const ALL = { drop: true, create: true, pk: true, comment: true, data: true };
const ONLY_TABLE = { ...ALL, comment: false, data: false };

const tableOf = (names: { entityName: string; physicalName?: string }, ...rows: string[]) => {
  // The empty row at the end gives every table an attribute without a name, which must not turn up
  // as a column.
  const { items } = buildModel({ 고객: [...rows, ''] }).attrs[0];
  // Only the first attribute gets a type and shows VARCHAR(20); the others fall back to
  // VARCHAR(100).
  Object.assign(items[0], { dataType: 'VARCHAR', dataLength: '20' });
  return buildEntityExportTable(names, items);
};

test('the script drops, creates and keys the table, whose rows without a name are no columns', () => {
  // Two attributes claim CUST_ID. The identifier keeps it, so the primary key does too, and 추천인
  // becomes CUST_ID_2.
  const rows = ['#고객ID:CUST_ID', '고객명', '추천인:CUST_ID'];
  const table = tableOf({ entityName: '고객', physicalName: 'CUSTOMER' }, ...rows);
  expect(buildEntityDdlPreview(table, ONLY_TABLE)).toBe(
    [
      'DROP TABLE ZENTIC.CUSTOMER;',
      '',
      'CREATE TABLE ZENTIC.CUSTOMER',
      '(',
      '  CUST_ID      VARCHAR(20),',
      '  고객명          VARCHAR(100),',
      '  CUST_ID_2    VARCHAR(100)',
      ');',
      '',
      'ALTER TABLE ZENTIC.CUSTOMER',
      '  ADD CONSTRAINT PK_CUSTOMER PRIMARY KEY (CUST_ID);',
    ].join('\n'),
  );
  expect(buildEntityDdlPreview(table, { ...ONLY_TABLE, drop: false, create: false, pk: false })).toBe('');
});

test('the data is copied before the table is dropped, and comments come last', () => {
  // Twenty syllables of three bytes each make 60 bytes, which still fits into 63. The ending of
  // the copy takes 19, which leaves 44: room for 14 syllables (42 bytes), not for 15.
  const name = '가'.repeat(20);
  const table = tableOf({ entityName: "손님's", physicalName: name }, '#고객ID:CUST_ID');
  // Months count from 0, so 11 is December. The one-digit hour, minute and second show that each
  // is padded to two digits.
  const now = new Date(2026, 11, 25, 9, 5, 7);
  const lines = buildEntityDdlPreview(table, { ...ALL, create: false }, now).split('\n');
  // A database that cuts the name to 63 bytes would find the copy there already.
  const copy = `${'가'.repeat(14)}_BAK_20261225090507`;
  expect(lines).toEqual([
    `CREATE TABLE ZENTIC.${copy} AS SELECT * FROM ZENTIC.${name};`,
    '',
    `DROP TABLE ZENTIC.${name};`,
    '',
    `ALTER TABLE ZENTIC.${name}`,
    `  ADD CONSTRAINT PK_${name} PRIMARY KEY (CUST_ID);`,
    '',
    `COMMENT ON TABLE ZENTIC.${name} IS '손님''s';`,
    `COMMENT ON COLUMN ZENTIC.${name}.CUST_ID IS '고객ID';`,
  ]);
  expect(buildEntityDdlPreview(table, { ...ALL, drop: false }, now)).not.toContain('_BAK_');
});

test('names that a database would refuse are found, Korean ones are not', () => {
  // The first three rows pass. The others hold a blank, begin with a digit, are a reserved word,
  // or take 64 bytes, one more than `MOST_NAME_BYTES`.
  const rows = ['고객명', 'a:NO', 'b:no', 'c:고객 번호', 'd:1ST', 'e:ORDER', `f:${'X'.repeat(64)}`];
  const table = tableOf({ entityName: '고객', physicalName: 'USER' }, ...rows);
  const { table: fault, columns } = checkExportNames(table);
  expect(fault).toBe('예약어입니다.');
  expect([...columns.keys()]).toEqual(table.columns.slice(3).map((column) => column.id));
});

test('without a physical name the script takes the logical one, base information stays empty', () => {
  const table = tableOf({ entityName: '고객 주문 내역' }, 'a', '#b', 'c', '#d');
  expect(buildEntityDdlPreview(table, { ...ALL, create: false, pk: false })).toContain('고객_주문_내역;');
  const { tableRow, columnRows } = buildBaseInfoRows(table);
  expect(tableRow.TBL_NM).toBe('');
  // Each kind has its own counter, so b is idc01 although it stands second.
  expect(columnRows.map((row) => row.UNIVTBL_COL_NM)).toEqual(['gc001', 'idc01', 'gc002', 'idc02']);
});
