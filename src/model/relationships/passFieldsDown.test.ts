import { expect, test } from 'vitest';
import type { AttrItem } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, lineOf } from '../../../test/buildModel';
import { changeAttributes } from './changeAttributes';
import { passTypesDown } from './passFieldsDown';

type Fields = Partial<AttrItem>;

const withFields = (model: ModelRecord, changes: Record<string, Fields>): ModelRecord => ({
  ...model,
  attrs: model.attrs.map((group) => ({
    ...group,
    items: group.items.map((item) => (changes[item.id] ? { ...item, ...changes[item.id] } : item)),
  })),
});

const edit = (model: ModelRecord, id: string, fields: Fields, entered?: ModelRecord): ModelRecord => {
  const [entityId] = id.split('.');
  const { attrs } = withFields(model, { [id]: fields });
  const items = attrs.find((group) => group.entityId === entityId)!.items;
  return changeAttributes(model, entityId, items, entered).model;
};

const columnsOf = ({ attrs }: ModelRecord) =>
  Object.fromEntries(
    attrs.flatMap(({ items }) =>
      items.map(({ id, physicalName = '', dataType = '', dataLength = '' }) => [
        id,
        `${physicalName} ${dataType}${dataLength}`.trim(),
      ]),
    ),
  );

const staff = () =>
  buildModel({ 부서: ['#부서번호'], 사원: ['#사번'], 급여: ['#월'] }, [
    ['부서', '사원'],
    ['사원', '급여', 'IR', { 부서번호: '소속부서' }],
  ]);

test('type and physical name of an identifier reach all keys made of it, which let go of them together', () => {
  let model = edit(staff(), '부서.부서번호', { dataType: 'NUMERIC', dataLength: '10' });
  model = edit(model, '부서.부서번호', { physicalName: 'DEPT_NO' });
  expect(columnsOf(model)).toMatchObject({
    '사원.부서번호': 'DEPT_NO NUMERIC10',
    '급여.소속부서': 'DEPT_NO NUMERIC10',
    '급여.사번': '',
  });
  expect(lineOf(model, '사원', '급여').data?.physicalLabel).toBe('DEPT_NO, 사번');
  model = edit(model, '부서.부서번호', { dataType: '', dataLength: '', physicalName: '' });
  expect(columnsOf(model)).toMatchObject({ '사원.부서번호': '', '급여.소속부서': '' });
});

test.each<[string, Record<string, Fields>, string, string]>([
  ['a type of its own', { '사원.부서번호': { dataType: 'CHAR', dataLength: 4 } }, 'CHAR4', ''],
  ['the length alone of its own', { '사원.부서번호': { dataLength: 4 } }, '4', ''],
  ['another type further down', { '급여.소속부서': { dataType: 'DATE' } }, 'DEPT_NO NUMERIC', 'DATE'],
  ['the name taken by another attribute', { '사원.사번': { physicalName: 'dept_no' } }, 'NUMERIC', 'NUMERIC'],
])('a key with %s keeps what it has', (_, own, expectedInStaff, expectedInPay) => {
  const model = edit(withFields(staff(), own), '부서.부서번호', {
    dataType: 'NUMERIC',
    physicalName: 'DEPT_NO',
  });
  expect(columnsOf(model)['사원.부서번호']).toContain(expectedInStaff);
  expect(columnsOf(model)['급여.소속부서']).toContain(expectedInPay);
});

test('a length on its way to the one wanted takes no key that had it before', () => {
  const type = { dataType: 'VARCHAR', dataLength: '5' };
  const own = { dataType: 'VARCHAR', dataLength: '1' };
  const entered = withFields(staff(), { '부서.부서번호': type, '사원.부서번호': own });
  const half = edit(entered, '부서.부서번호', { dataLength: '1' }, entered);
  const model = edit(half, '부서.부서번호', { dataLength: '12' }, entered);
  expect(columnsOf(model)['사원.부서번호']).toBe('VARCHAR1');
});

test('of many attributes corrected at once, each key keeps the type that it was given itself', () => {
  const before = staff();
  const after = withFields(before, {
    '부서.부서번호': { dataType: 'NUMERIC' },
    '사원.사번': { dataType: 'DATE' },
    '사원.부서번호': { dataType: 'CHAR' },
  });
  expect(columnsOf(passTypesDown(before, after))).toMatchObject({
    '사원.부서번호': 'CHAR',
    '급여.사번': 'DATE',
    '급여.소속부서': 'CHAR',
  });
});
