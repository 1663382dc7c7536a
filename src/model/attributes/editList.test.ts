/*
 * Checks list edits, the symbol toggles and the attribute warnings on small models built from row
 * strings such as '#번호:NO', which carry the symbol, the logical name and the physical name. The
 * edits return lists and leave their input as it is, so one `items` can serve several calls within
 * a test. Results are compared by position, by name or by object identity.
 */
import { expect, test } from 'vitest';
import { marksOf } from '@/model/records/attributes';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { computeAttributeWarnings } from './attributeWarnings';
import { moveBeyond, overwriteNames, removeItem, splitNames } from './editList';
import { toggledIdentifier, toggledMandatory } from './symbols';

const itemsOf = (...rows: string[]) => buildModel({ 고객: rows }).attrs[0].items;
const names = (items: ReturnType<typeof itemsOf>) => items.map((item) => item.text);

test.each([
  { text: '고객 번호\r\n고객명\n', expected: ['고객 번호', '고객명'] },
  { text: '이름, 주소\t전화', expected: ['이름', '주소', '전화'] },
  { text: ' \n ', expected: [] },
])('a copied list splits at line ends, tabs and commas, never at blanks: $text', ({ text, expected }) => {
  expect(splitNames(text)).toEqual(expected);
});

test('pasted names take the place of those on show, and of no others; the rest is appended', () => {
  const items = itemsOf('#번호:NO', '이름:NM', '#순번:SEQ');
  const ids = [items[0].id, items[2].id];
  const show = (next: typeof items) => next.map((item) => `${item.text}:${item.physicalName}`);
  // Two ids meet three names: 가 and 나 go to the first and third attribute, and 다 is left over for
  // a new one without a physical name.
  const logical = overwriteNames(items, ids, ['가', '나', '다']);
  expect(show(logical)).toEqual(['가:NO', '이름:NM', '나:SEQ', '다:']);
  expect(logical[3]).toMatchObject({ symbol: 'o', isIdentifier: false });
  // The appended attribute has no logical name yet, so C fills both, while 번호 and 순번 keep theirs.
  const physical = overwriteNames(items, ids, ['A', 'B', 'C'], true);
  expect(show(physical)).toEqual(['번호:A', '이름:NM', '순번:B', 'C:C']);
  // With one name for two ids, the second id is never looked up, and its attribute comes back as
  // the same object.
  expect(overwriteNames(items, ids, ['가'])[2]).toBe(items[2]);
});

test('an attribute moves beyond the neighbour that is shown, whatever lies hidden between', () => {
  const items = itemsOf('#a', 'b', 'c', '#d', 'e');
  // The target index 3 is taken before the removal. Once a is gone, index 3 lies behind d; in the
  // other direction, index 0 lies before a.
  expect(names(moveBeyond(items, items[0].id, items[3].id))).toEqual(['b', 'c', 'd', 'a', 'e']);
  expect(names(moveBeyond(items, items[3].id, items[0].id))).toEqual(['d', 'a', 'b', 'c', 'e']);
});

test('the last attribute leaves an empty one behind', () => {
  const [item] = itemsOf('#번호');
  const left = removeItem([item], item.id);
  expect(left).toMatchObject([{ text: '', symbol: 'o' }]);
  expect(left[0].id).not.toBe(item.id);
});

test.each([
  { from: '#', identifier: 'o', mandatory: '#' },
  { from: '*', identifier: '#', mandatory: 'o' },
  { from: 'o', identifier: '#', mandatory: '*' },
] as const)('$from becomes $identifier with Shift+3 and $mandatory with Shift+8', (row) => {
  const item = { id: 'a', text: '번호', ...marksOf(row.from) };
  expect([toggledIdentifier(item), toggledMandatory(item)]).toEqual([row.identifier, row.mandatory]);
});

test('warnings tell of equal names, missing physical names and keys whose source is gone', () => {
  const model = buildModel({ 고객: ['#번호:NO'], 주문: ['이름:NM', '이름'] }, [['고객', '주문']]);
  expect(rowsOf(model, '주문')).toEqual(['#번호', '이름', '이름']);
  // Only the source attribute is renamed, in a copy. The key in 주문 still says 번호, and `model`
  // stays intact for the check that expects no warning.
  const renamed = {
    ...model,
    attrs: model.attrs.with(0, {
      ...model.attrs[0],
      items: [{ ...model.attrs[0].items[0], text: '회원번호' }],
    }),
  };
  const { items } = model.attrs[1];
  const warningsIn = (isPhysical: boolean) => [
    ...computeAttributeWarnings(items, renamed, isPhysical).values(),
  ];
  const duplicate = '중복 논리 명칭: "이름"';
  const lost = '원천속성명 "번호"이 원천 엔터티에 존재하지 않습니다';
  // An attribute without warnings has no entry in the map, not an empty list.
  expect(computeAttributeWarnings(items, model, false).get(items[0].id)).toBeUndefined();
  expect(warningsIn(false)[0]).toEqual([lost]);
  expect(warningsIn(true).at(-1)).toEqual([duplicate, '물리명이 지정되지 않았습니다']);
});
