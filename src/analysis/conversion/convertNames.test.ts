/*
 * Turns Korean logical names into physical ones and checks what reaches the model. Names are
 * listed from a model, paired with what `converter` proposes, and given to `writeNames`, which
 * returns the next model. The later tests need no model: they look at the choice of a domain group
 * and at names put together from single words. 주문 and 등급 aren't in the dictionary, so they show
 * what becomes of a name with an unknown part.
 */
import { expect, test } from 'vitest';
import { decomposeName } from '@/model/attributes/decomposeName';
import type { DiagramNode } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { buildNamed } from '../../../test/buildNamed';
import { converter, domainGroupFinder, listColumns, listTables, writeNames } from './convertNames';
import { buildInfotypeName, buildWordRows, wholeName } from './wordRows';

const word = (wdNm: string, wdAbbrNm: string) => ({ wdNm, wdAbbrNm, meanCn: '뜻', wdEngCn: '' });
const words = [word('고객', 'CUST'), word('번호', 'NO'), word('세금', 'TAX')];
/**
 * The same words in the shape that `decomposeName` reads; `buildWordRows` takes the other one.
 */
const entries = words.map(({ wdNm, wdAbbrNm }) => ({
  name: wdNm,
  abbreviation: wdAbbrNm,
  description: '',
  englishWord: '',
}));
const decompose = (name: string) =>
  decomposeName(name, { option: 'columnName_option2' }, { words: entries, terms: [] });
const dictionary = {
  domainGroup: [{ dmnGrpNm: '번호', repInftpNm: '번호V20' }, { dmnGrpNm: '코드' }],
  infotype: [{ inftpNm: '번호V20', datpNm: 'VARCHAR', datpLen: '20', dataPrisLen: '' }],
};

test('only whole names enter the model, and keys keep the names of their own', () => {
  const model = buildNamed({ 고객세금: ['#고객번호', '성별코드:GNDR_CD'], 주문: ['#주문번호:ORD'] }, [
    ['고객세금', '주문', 'NR'],
  ]);
  const rows = [...listTables(model), ...listColumns(model)].map((row) => {
    return { ...row, result: converter(decompose, dictionary)(row) };
  });
  // Rows 0 and 1 are the tables, so row 2 is 고객번호. It ends with 번호, whose infotype 번호V20 gives
  // VARCHAR(20); a table gets no type.
  const [table, , column] = rows;
  expect(table.result).toMatchObject({ physicalName: 'CUST_TAX', isComplete: true, dataType: undefined });
  expect(column.result).toMatchObject({ domainGroup: '번호', dataType: 'VARCHAR(20)' });

  // The slice ends before the columns of 주문. Its inherited 고객번호 therefore stays empty, although
  // the key it comes from is renamed.
  const next = writeNames(model, rows.slice(0, 4));
  expect(listTables(next).map(({ physicalName }) => physicalName)).toEqual(['CUST_TAX', '']);
  expect(listColumns(next).map(({ name, physicalName }) => `${name}:${physicalName}`)).toEqual([
    '고객번호:CUST_NO',
    '성별코드:GNDR_CD',
    '주문번호:ORD',
    '고객번호:',
  ]);
  // These rows still hold the empty names from before the first write, and yet the same model
  // object has to come back.
  expect(writeNames(next, rows.slice(0, 4))).toBe(next);
});

test('no column or table gets the name that another one beside it has, or gets first', () => {
  const { nodes, ...rest } = buildModel({
    고객: ['고객번호', '고객 번호', '고객_세금', '세금:CUST_TAX'],
    주문: ['고객번호'],
    ...{ 고객번호: [], '고객 번호': [], 고객_번호: [] },
  });
  const data = { ...nodes[4].data, schemaName: 'SALES' };
  // The first entity moves to another schema, where CUST_NO is free. The second repeats the names
  // of 고객 and counts as the same table, so both get CUST.
  const others = [{ ...nodes[4], data } as DiagramNode, { ...nodes[0], id: '고객, once more' }];
  const model = { ...rest, nodes: nodes.toSpliced(4, 1, ...others) };
  const rows = [...listTables(model), ...listColumns(model)].map((row) => {
    return { ...row, result: converter(decompose, dictionary)(row) };
  });
  const next = writeNames(model, rows);
  const [tables, columns] = [listTables(next), listColumns(next)].map((names) =>
    names.map(({ physicalName }) => physicalName),
  );
  expect(tables).toEqual(['CUST', '', 'CUST_NO', '', 'CUST_NO', 'CUST']);
  // 고객_세금 can have CUST_TAX because 세금 gives it up for TAX in the same run.
  expect(columns).toEqual(['CUST_NO', '', 'CUST_TAX', 'TAX', 'CUST_NO']);
});

test('the longest domain group that ends a name counts, and the first of its name', () => {
  const [number, serial, other] = ['번호', '일련번호', 'NO'].map((dmnGrpNm) => ({ dmnGrpNm }));
  const find = domainGroupFinder([number, serial, other, { dmnGrpNm: 'no' }]);
  // Endings are tried from the longest down, so 일련번호 is found before 번호. Case doesn't count: "NO"
  // and "no" are one name.
  expect(['주문일련번호', '고객번호', 'ORD_no', '고객명'].map(find)).toEqual([
    serial,
    number,
    other,
    undefined,
  ]);
});

test('a name is put together word by word, and gaps stay in sight', () => {
  const rows = buildWordRows(' 고객  등급 번호 ', decompose('고객등급번호'), words);
  expect(rows.map(({ physicalName, status }) => physicalName + status)).toEqual([
    'CUST등록됨',
    '',
    'NO등록됨',
  ]);
  expect(wholeName(rows, {})).toBe('CUST_XX_NO');
  const edited = rows.with(0, { ...rows[0], physicalName: 'CSTMR' });
  // The first 고객 uses up the edited row, so the second is filled from the dictionary again. The
  // row of 등급 is dropped with its word.
  expect(wholeName(buildWordRows('고객 번호 고객', [], words, edited), {})).toBe('CSTMR_NO_CUST');
  // What a model puts around its names is no part of a word.
  const rule = { option: 'tableName_option2', prefix: 'TB_', separator: '' };
  // The prefix must be added once, by `wholeName`; if the row held it too, it would come twice.
  const whole = buildWordRows('고객', decomposeName('고객', rule, { words: entries, terms: [] }), words);
  expect(wholeName(whole, rule)).toBe('TB_CUST');
  // What stands for an unknown word is no proposal.
  expect(buildWordRows('등급', decompose('등급'), words)[0]).toMatchObject({
    physicalName: '',
    isKnown: false,
  });
  expect(buildInfotypeName('금액', { dataType: 'NUMBER', length: '15', precision: '2' })).toBe('금액N15_2');
});
