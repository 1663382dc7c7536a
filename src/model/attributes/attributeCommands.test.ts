/*
 * Checks the replies and the resulting attribute lists of adding, renaming and deleting. The
 * commands return new lists and leave the model alone, so the tests can share one.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { addAttributes, deleteAttribute, updateAttribute } from './attributeCommands';

/**
 * 주문 has no attributes of its own here; the relation brings it 고객번호, which therefore leads its
 * rows below.
 */
const model = buildModel({ 고객: ['#고객번호:CUST_NO', '고객명'], 주문: [] }, [['고객', '주문']]);
const rows = ({ items = [] }: { items?: { symbol?: string; text: string }[] }) =>
  items.map((item) => `${item.symbol}${item.text}`);

test.each([
  { when: 'it bears the name of its entity', attributeName: '주문 ID', expected: '#주문 ID' },
  { when: 'asked for', attributeName: '순번', isIdentifier: true, expected: '#순번' },
  { when: 'neither', attributeName: '비고', expected: '*비고' },
])('a new attribute is an identifier when $when', ({ expected, ...request }) => {
  const answer = addAttributes(model, { entityName: ' 주문', ...request });
  expect(rows(answer)).toEqual(['#고객번호', expected]);
});

test('names the entity has are left out, the placeholder goes, and the answer counts the rest', () => {
  const empty = buildModel({ 상품: [] });
  // The blank name is trimmed to nothing and dropped, so three requests give two attributes.
  const attributes = ['가', '나', ' '].map((attributeName) => ({ attributeName }));
  const answer = addAttributes(empty, { entityName: '상품', isAttributeBatch: true, attributes });
  expect(rows(answer)).toEqual(['*가', '*나']);
  expect(answer.reply).toBe("2개 속성(가, 나)이 엔터티 '상품'에 성공적으로 추가되었습니다.");
  expect(addAttributes(model, { entityName: '고객', attributeName: ' 고객명 ' })).toEqual({
    reply: '추가할 유효한 속성이 없습니다. 속성명이 비어있거나 이미 존재하는 속성입니다.',
  });
});

test('of two entities with one name the id tells which is meant', () => {
  const twins = buildModel({ 가: [], 나: [] });
  for (const node of twins.nodes) Object.assign(node.data, { entityName: '같은이름' });
  // By name alone the first twin, 가, would be found.
  const request = { entityId: '나', entityName: '같은이름', attributeName: 'x' };
  expect(addAttributes(twins, request).entityId).toBe('나');
});

test('a rename keeps the symbol', () => {
  const names = { attributeName: '고객명', newAttributeName: '성명' };
  // The "o" stays because the marks are only set anew when the request changes whether the
  // attribute is an identifier.
  expect(rows(updateAttribute(model, { entityName: '고객', ...names }))).toEqual(['#고객번호', 'o성명']);
});

test('the id of an attribute wins over its name, and unknown ones are named in the answer', () => {
  // This is 고객명, while the request below names 고객번호. The row that is left shows which of the two
  // counted.
  const [, name] = model.attrs[0].items;
  const answer = deleteAttribute(model, {
    entityName: '고객',
    attributeId: name.id,
    attributeName: '고객번호',
  });
  expect(rows(answer)).toEqual(['#고객번호']);
  expect(deleteAttribute(model, { entityName: '고객', attributeName: '없음' }).reply).toBe(
    "속성 '없음'를 찾을 수 없습니다.",
  );
});
