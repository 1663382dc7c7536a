/*
 * Follows the type and physical name of an identifier into the keys that lines have made of it.
 * Attributes are edited in a small model, and the columns of the entities below are compared as
 * short texts. A key takes over a change only while it has nothing of its own, which is judged
 * against the model before the edit and the one from when typing began. The last test covers
 * columns that were there before their line was drawn.
 */
import { expect, test } from 'vitest';
import type { AttrItem } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, lineOf } from '../../../test/buildModel';
import { pressEnter } from '../../../test/pressEnter';
import { changeAttributes } from './changeAttributes';
import { connectEntities } from './createRelationship';
import { passTypesDown } from './passFieldsDown';

type Fields = Partial<AttrItem>;

/**
 * Sets fields without passing anything on, which allows a starting point where a key already
 * differs from its identifier.
 */
const withFields = (model: ModelRecord, changes: Record<string, Fields>): ModelRecord => ({
  ...model,
  attrs: model.attrs.map((group) => ({
    ...group,
    items: group.items.map((item) => (changes[item.id] ? { ...item, ...changes[item.id] } : item)),
  })),
});

/**
 * `entered` is the model from when the user began to type. It stays the same over several edits
 * that belong to one input.
 */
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

/**
 * 부서번호 arrives in 급음 under another name, 소속부서, so the tests there also show that lines are
 * followed and not names.
 */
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
  // 사번 has no physical name, so the label falls back to its logical one.
  expect(lineOf(model, '사원', '급여').data?.physicalLabel).toBe('DEPT_NO, 사번');
  model = edit(model, '부서.부서번호', { dataType: '', dataLength: '', physicalName: '' });
  expect(columnsOf(model)).toMatchObject({ '사원.부서번호': '', '급여.소속부서': '' });
});

// A key that keeps its own type also stops the change for the keys below it. In the last case
// dept_no and DEPT_NO count as the same name, so the key goes without it but still takes the type,
// which is passed down separately.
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

// While 12 is being typed, the length is 1 for a moment, just like that of the key in 사원. Compared
// with that moment, the key would look like a mere copy and follow to 12. Compared with `entered`,
// where the lengths were 5 and 1, it has a type of its own.
test('a length on its way to the one wanted takes no key that had it before', () => {
  const type = { dataType: 'VARCHAR', dataLength: '5' };
  const own = { dataType: 'VARCHAR', dataLength: '1' };
  const entered = withFields(staff(), { '부서.부서번호': type, '사원.부서번호': own });
  const half = edit(entered, '부서.부서번호', { dataLength: '1' }, entered);
  const model = edit(half, '부서.부서번호', { dataLength: '12' }, entered);
  expect(columnsOf(model)['사원.부서번호']).toBe('VARCHAR1');
});

// 소속부서 gets CHAR and not NUMERIC, because it is made of the key in 사원 and not directly of the one
// in 부서.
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

// 고객_번호 matches 고객번호 as a key, but the physical name needs exactly the same logical name and no
// other column called so. The type has no such condition.
test.each<[string, string[], Fields, string]>([
  ['with its name takes over type and physical name', ['고객번호'], {}, 'CUST_NO NUMERIC10'],
  ['with a type of its own keeps that', ['고객번호'], { dataType: 'CHAR' }, 'CUST_NO CHAR'],
  ['with another name takes over the type alone', ['고객_번호'], {}, 'NUMERIC10'],
  ['beside one of the same physical name does so, too', ['고객번호', 'cust_no'], {}, 'NUMERIC10'],
])('a column typed before its line %s, and so do its copies', (_, [column, ...others], own, expected) => {
  // The line to 상품 is there first, so its copy exists before the column has a type and must be
  // completed along with it.
  const typed = buildModel({ 고객: ['#고객번호:CUST_NO'], 주문: [`#${column}`, ...others], 상품: [] }, [
    ['주문', '상품'],
  ]);
  const model = withFields(typed, {
    '고객.고객번호': { dataType: 'NUMERIC', dataLength: '10' },
    [`주문.${column}`]: own,
  });
  const ends = {
    source: '고객',
    target: '주문',
    sourceHandle: 'source_left4',
    targetHandle: 'target_right5',
  };
  const drawn = columnsOf(pressEnter(connectEntities(model, ends, 'IR')));
  expect([drawn[`주문.${column}`], drawn[`상품.${column}`]]).toEqual([expected, expected]);
});
