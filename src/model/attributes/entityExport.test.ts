import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { buildBaseInfoRows, buildEntityDdlPreview, buildEntityExportTable } from './entityExport';

const ALL = { drop: true, create: true, pk: true, comment: true, data: true };

const tableOf = (names: { entityName: string; physicalName?: string }, ...rows: string[]) => {
  const { items } = buildModel({ 고객: [...rows, ''] }).attrs[0];
  Object.assign(items[0], { dataType: 'VARCHAR', dataLength: '20' });
  return buildEntityExportTable(names, items);
};

test('the script drops, creates and keys the table, whose rows without a name are no columns', () => {
  const table = tableOf({ entityName: '고객', physicalName: 'CUSTOMER' }, '#고객ID:CUST_ID', '고객명');
  expect(buildEntityDdlPreview(table, ALL)).toBe(
    [
      'DROP TABLE ZENTIC.CUSTOMER;',
      '',
      'CREATE TABLE ZENTIC.CUSTOMER',
      '(',
      '  CUST_ID      VARCHAR(20),',
      '  고객명          VARCHAR(100)',
      ');',
      '',
      'ALTER TABLE ZENTIC.CUSTOMER',
      '  ADD CONSTRAINT PK_CUSTOMER PRIMARY KEY (CUST_ID);',
    ].join('\n'),
  );
  expect(buildEntityDdlPreview(table, { ...ALL, drop: false, create: false, pk: false })).toBe('');
});

test('without a physical name the script takes the logical one, base information stays empty', () => {
  const table = tableOf({ entityName: '고객 주문 내역' }, 'a', '#b', 'c', '#d');
  expect(buildEntityDdlPreview(table, { ...ALL, create: false, pk: false })).toContain('고객_주문_내역;');
  const { tableRow, columnRows } = buildBaseInfoRows(table);
  expect(tableRow.TBL_NM).toBe('');
  expect(columnRows.map((row) => row.UNIVTBL_COL_NM)).toEqual(['gc001', 'idc01', 'gc002', 'idc02']);
});
