/*
 * Checks how `inferRelationships` scores, filters and orders its suggestions, on small models
 * built from names. `suggest` cuts each suggestion down to its pair, score, confidence and kind,
 * and whole lists are compared, so one suggestion too many fails a test as well.
 */
import { expect, test } from 'vitest';
import { buildNamed } from '../../../test/buildNamed';
import { inferRelationships } from './inferRelationships';

const suggest = (...given: Parameters<typeof buildNamed>) =>
  inferRelationships(buildNamed(...given)).suggestions.map((found) => [
    `${found.sourceEntityName} → ${found.targetEntityName}`,
    found.score,
    found.confidence,
    found.suggestedRelationType,
  ]);

const CUSTOMER = ['#고객번호:CUST_NO'];

// In the third row CUSTOMER_ID holds the base CUSTOMER (2) and ends in _ID (1.5), which makes 3.5.
// In the fourth the attribute is an identifier, so only the ending __ID counts.
test.each([
  ['the identifier itself', ['cust_no'], 3, 'high', 'IR'],
  ['the name of the entity', ['고객명:CUSTOMER_NAME'], 2, 'medium', 'NR'],
  ['a reference by name, once whatever endings fit', ['고객ID:CUSTOMER_ID'], 3.5, 'high', 'IR'],
  ['a reference that is an identifier itself', ['#고객ID:CUSTOMER__ID'], 1.5, 'low', 'NR'],
])('%s in another entity speaks for a relationship', (_what, items, score, confidence, kind) => {
  const entities = { '주문:ORDERS': items, '고객:CUSTOMER': CUSTOMER };
  expect(suggest(entities)).toEqual([['고객 → 주문', score, confidence, kind]]);
});

test('entities that a line joins, and rows without a name, speak for nothing', () => {
  expect(suggest({ 고객: CUSTOMER, 주문: ['메모'] }, [['고객', '주문', 'UR']])).toEqual([]);
  expect(suggest({ 고객: ['#'], 주문: [], 상품: [] })).toEqual([]);
});

test('keys that lines have brought join no sisters, while the same key without a line still tells its parent', () => {
  // 문의 gets 3 for the equal key and 1.5 for 고객 followed by 번호.
  const entities = { 고객: ['#고객번호'], 장바구니: [], 주문: ['#주문번호'], 문의: ['고객번호'] };
  const joined: [string, string, 'IR' | 'NR'][] = [
    ['고객', '장바구니', 'IR'],
    ['고객', '주문', 'NR'],
  ];
  expect(suggest(entities, joined)).toEqual([['고객 → 문의', 4.5, 'high', 'IR']]);
});

test('the best come first, and the summary counts all', () => {
  const orders = Object.fromEntries([1, 2, 3, 4].map((n) => [`주문${n}`, ['고객메모']]));
  // 계약 scores 3 and the four orders 2 each; equal scores keep the order of the model, so 주문1 comes
  // second.
  const model = buildNamed({ 고객: ['#번호'], ...orders, 계약: ['번호'] });
  const { totalCandidates, suggestions, summary } = inferRelationships(model, 2);
  expect(totalCandidates).toBe(5);
  expect(summary).toBe('5개의 잠재적 관계 중 상위 2개를 추천합니다.');
  expect(suggestions.map((found) => found.targetEntityName)).toEqual(['계약', '주문1']);
});
