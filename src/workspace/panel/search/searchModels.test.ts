/*
 * Checks searchModels on small built models: which names match, how hits are labelled, and where
 * the lists are cut.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../../test/buildModel';
import { searchModels } from './searchModels';

const shop = buildModel({ 고객: ['#고객번호:CUST_NO', '이름'], 주문: ['#주문번호'] }, [['고객', '주문']], {
  key: 'shop',
  modelName: '고객관리',
});

// The customer number comes twice because the relationship also gives 주문 the key of 고객. ' cust '
// shows that outer blanks and case do not count, and '고' is under the minimum of two letters.
test.each([
  ['고객', ['고객관리'], ['고객'], ['고객번호 (CUST_NO)', '고객번호 (CUST_NO)']],
  [' cust ', [], [], ['고객번호 (CUST_NO)', '고객번호 (CUST_NO)']],
  ['고', [], [], []],
  ['배송', [], [], []],
])('"%s" finds models %j, entities %j and attributes %j', (text, models, entities, attributes) => {
  const found = searchModels(text, [shop]);
  expect(found.models.map((hit) => hit.displayText)).toEqual(models);
  expect(found.entities.map((hit) => hit.displayText)).toEqual(entities);
  expect(found.attributes.map((hit) => hit.displayText)).toEqual(attributes);
  expect(found.total).toBe(models.length + entities.length + attributes.length);
});

// Both columns are called ARPT_CD; the second is numbered ARPT_CD_2, and the search sees that
// numbered name.
test('a column is found by the number that the diagram shows', () => {
  const { attributes } = searchModels('CD_2', [buildModel({ 항로: ['#출발:ARPT_CD', '#도착:ARPT_CD'] })]);
  expect(attributes.map((hit) => hit.displayText)).toEqual(['도착 (ARPT_CD_2)']);
});

test('no kind gives more than fifty hits over all models', () => {
  const many = buildModel(
    Object.fromEntries(Array.from({ length: 40 }, (_, i) => [`주문${i}`, ['주문일자']])),
  );
  // The same model twice gives 80 matching entities and 80 matching attributes, and each list is
  // cut to 50.
  const { entities, attributes } = searchModels('주문', [many, many]);
  expect([entities.length, attributes.length]).toEqual([50, 50]);
});

test('what is found in an older copy of a model is told from that in the newer one', () => {
  // The copy shares its nodes and attributes with shop; key and file name are what differs.
  const copy = { ...shop, key: 'copy', sourceFileName: '고객관리_백업' };
  const { models, entities } = searchModels('고객', [shop, copy]);
  expect(models.map((hit) => hit.displayText)).toEqual(['고객관리', '고객관리 (고객관리_백업)']);
  expect(entities.map((hit) => hit.subText)).toEqual(['고객관리', '고객관리 (고객관리_백업)']);
});
