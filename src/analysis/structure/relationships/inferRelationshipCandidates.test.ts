/*
 * Checks the inference from a small model to the finished suggestions: which names count as
 * evidence, which don't, who becomes the parent and how the results are ordered, cut and summed
 * up. Most tests write their model as a record from entity to attributes and pass it through
 * `infer`. The last test instead builds random models and compares the lookup by name with
 * weighing each pair directly, which guards the shortcut that the inference takes.
 */
import { expect, test } from 'vitest';
import { createEmptyAttr } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { buildNamed } from '../../../../test/buildNamed';
import { readEntities } from '../readEntities';
import { inferRelationshipCandidates } from './inferRelationshipCandidates';
import { prepare, weigh } from './nameEvidence';

/**
 * The pause between steps does nothing here, so the tests don't wait. A limit of 0 has to be
 * passed explicitly to get all suggestions.
 */
const infer = (model: ModelRecord, limit = 10) => inferRelationshipCandidates(model, limit, async () => {});
/**
 * Names are written as 'logical:physical', and a leading # marks an identifier.
 */
const CUSTOMER = { '고객:CUSTOMER': ['#고객번호:CUST_NO'] };

// Each row gives a label, the attributes of the order, then the expected score, confidence, kind,
// short reason and matched attribute. The scores lie on both sides of the limits: 7 and more are
// 'high' here, 2 and 1 are 'low'.
test.each([
  ['CUSTOMER_ID', [':CUSTOMER_ID'], 10, 'high', 'NR', '패턴 일치(물리)', 'CUSTOMER_ID'],
  ['CUSTOMERID', [':CUSTOMERID'], 7, 'high', 'NR', '패턴 일치(물리)', 'CUSTOMERID'],
  ['both names of the key', ['고객번호:CUST_NO'], 9, 'high', 'NR', '물리명 동일', 'CUST_NO'],
  ['a reference that identifies the child', ['#고객ID'], 2, 'low', 'IR', '패턴 일치(논리)', '고객ID'],
  ['a name with a blank', ['고객 번호:X'], 2, 'low', 'NR', '패턴 일치(논리)', '고객 번호'],
  ['the name of the table', [':CUSTOMER'], 1, 'low', 'NR', '부분 일치(물리)', 'CUSTOMER'],
])(
  '%s speaks for a relationship',
  async (_what, items, matchScore, confidence, kind, shortReason, matchedAttributeName) => {
    // The customer is spread in last and so comes second in the model. As the parent it therefore
    // makes the direction 'B->A'.
    const { suggestions } = await infer(buildNamed({ '주문:ORDERS': items, ...CUSTOMER }));
    expect(suggestions).toMatchObject([
      {
        sourceEntityName: '고객',
        targetEntityName: '주문',
        matchScore,
        confidence,
        suggestedRelationType: kind,
        shortReason,
        matchedAttributeName,
        direction: 'B->A',
        matchedParentAttributeName: '고객번호',
      },
    ]);
  },
);

test('of a compound key a suggestion names the identifier that the column matches', async () => {
  // The match is with the second identifier of the group, so a result that simply named the first
  // one would fail.
  const group = { 권한그룹: ['#병원코드', '#권한그룹코드'], 사용자: ['#사번', '권한그룹코드'] };
  const { suggestions } = await infer(buildNamed(group));
  const names = { matchedParentAttributeName: '권한그룹코드', matchedAttributeName: '권한그룹코드' };
  expect(suggestions).toMatchObject([names]);
});

// Each model holds names that look alike but must not lead to a suggestion, including blank names,
// which would otherwise all equal one another.
test.each<[string, Record<string, string[]>]>([
  ['a name that only begins like the table', { ...CUSTOMER, '주문:ORDERS': ['고객번호2:CUSTOMER_NAME'] }],
  [
    'the last word in the name of an entity',
    { '공통코드:COMMON_CODE': ['#코드키:CODE_KEY'], '쿠폰:COUPON': ['#쿠폰번호:COUPON_NO', '구분:CODE'] },
  ],
  ['the own key of an entity', { '주문:ORD': ['#번호:X'], '주문내역:ORDERS': ['#:ORDERS_ID'] }],
  ['keys that are all called ID', { 가: ['#ID:ID'], 나: ['#ID:ID'], 다: ['#번호:NO', '코드:CODE'] }],
  [
    'what is called by no more than that it is a key',
    { 가: ['#고유번호:no'], 나: ['#고유번호:no', '기본키:pk'], 다: ['#기본키:pk'] },
  ],
  [
    'a part of several keys',
    { 쿠폰: ['#회원번호', '#쿠폰순번'], 배송지: ['#회원번호', '#배송순번'], 문의: ['회원번호'] },
  ],
  ['entities and rows without a name', { '': ['#'], ' ': ['', ':ID'], 나: [] }],
])('%s speaks for none', async (_what, entities) => {
  // There are entities in each case, so the summary is the one for nothing found and not the one
  // for an empty model.
  const { totalCandidates, summary } = await infer(buildNamed(entities));
  expect([totalCandidates, summary]).toEqual([0, '현재 모델에서 추정 가능한 참조관계가 없습니다.']);
});

// The tables have only physical names. The column uses the singular, for various plural forms, and
// in the last row it also lacks the prefix of the table.
test.each([
  ['COURSES', 'COURSE_ID'],
  ['MENUS', 'MENU_ID'],
  ['CATEGORIES', 'CATEGORY_ID'],
  ['ADDRESSES', 'ADDRESS_ID'],
  ['SH_MEMBERS', 'MEMBER_ID'],
])('%s are meant by %s', async (table, column) => {
  const { suggestions } = await infer(
    buildNamed({ [`:${table}`]: ['#id:ID'], ':ORDERS': ['#id:ID', `:${column}`] }),
  );
  // The table is the first entity of the model and the parent, hence 'A->B'.
  expect(suggestions).toMatchObject([
    { direction: 'A->B', matchedAttributeName: column, confidence: 'high' },
  ]);
});

// Both SH_MEMBER and SH_COUPON_MEMBER end in MEMBER, but only the shorter may be suggested for
// MEMBER_NO.
test('of tables that end alike a column means the shortest, also where only the others have no Korean name', async () => {
  const tables = { '회원:SH_MEMBER': ['#no:NO'], 'SH_COUPON_MEMBER:SH_COUPON_MEMBER': ['#no:NO'] };
  const { suggestions } = await infer(buildNamed({ ...tables, 장바구니: ['#no:NO', 'MEMBER_NO:MEMBER_NO'] }));
  expect(suggestions.map(({ sourceEntityName }) => sourceEntityName)).toEqual(['회원']);
});

// Four entities make six pairs, and the line between 나 and 가 takes one away, which leaves five.
// All have the same key and score alike, so the order of the model decides which three stay.
test('joined entities are never suggested, the first of two equals is the parent, and a limit cuts the list', async () => {
  const names = ['가', '나', '다', '라'];
  const entities = Object.fromEntries(names.map((name) => [name, ['#고객번호:CUST_NO']]));
  const result = await infer(buildNamed(entities, [['나', '가', 'UR']]), 3);
  expect(result.suggestions.map((found) => found.sourceEntityName + found.targetEntityName)).toEqual([
    '가다',
    '가라',
    '나다',
  ]);
  expect(result.summary).toBe('5개의 잠재적 관계 중 상위 3개를 추천합니다.');
});

// The 30 tables share the company code, which would make 435 pairs among themselves. Expected are
// just 31 suggestions: one from the company to each table, and the one to the history, whose only
// column matches the key of the last table.
test('a key column that all entities have leads to the one that it identifies, and hides no other reference', async () => {
  const company = '#회사코드:CO_CD';
  const names = Array.from({ length: 30 }, (_, i) => `업무${i}`);
  const tables = Object.fromEntries(names.map((name, i) => [name, [company, `#항목${i}:ITEM${i}`]]));
  const model = buildNamed({ ...tables, 회사: [company], 이력: ['항목29:ITEM29'] });
  const found = (await infer(model, 0)).suggestions.map(
    ({ sourceEntityName, targetEntityName }) => `${sourceEntityName} → ${targetEntityName}`,
  );
  expect(found).toEqual([...names.map((name) => `회사 → ${name}`), '업무29 → 이력']);
});

// The rental has the company number in its key but the employee number outside it, so the parent's
// key is only partly in the child's and the kind is 'NR'.
test("only what has the parent's whole key in its own is identified by it", async () => {
  const found = await infer(
    buildNamed({ 사원: ['#회사번호', '#사원번호'], 대여: ['#회사번호', '#대여번호', '사원번호'] }),
  );
  expect(found.suggestions).toMatchObject([{ sourceEntityName: '사원', suggestedRelationType: 'NR' }]);
});

// Orders and inquiries both get the customer number through their lines, and the histories share a
// date column as well. None of that may join them; the delivery address has the same number
// without a line and is the only one to find its parent.
test('keys that lines have brought join no sisters, nor do dates beside them, while a key without a line tells its parent', async () => {
  const entities = { 고객: ['#고객번호'], 주문: ['#주문순번'], 문의: ['#문의순번'], 배송지: ['#고객번호'] };
  const histories = { 주문이력: ['#변경일시'], 문의이력: ['#변경일시'] };
  const joined = buildNamed({ ...entities, ...histories }, [
    ['고객', '주문'],
    ['고객', '문의'],
    ['주문', '주문이력'],
    ['문의', '문의이력'],
  ]);
  expect((await infer(joined)).suggestions).toMatchObject([
    { sourceEntityName: '고객', targetEntityName: '배송지', suggestedRelationType: 'IR' },
  ]);
});

// The delivery has the customer number, which is the customer's key, and the order date, which the
// order adds to it. Both parents are expected although the columns are in lower case.
test('a key made of a brought one and its own is known by both, in whatever case', async () => {
  const entities = { 고객: ['#고객번호:CUST_NO'], 주문: ['#주문일자:ORD_DT'], 배송: [':cust_no', ':ord_dt'] };
  const { suggestions } = await infer(buildNamed(entities, [['고객', '주문']]));
  expect(suggestions.map(({ sourceEntityName }) => sourceEntityName)).toEqual(['고객', '주문']);
});

test('pictures and memos are no entities', async () => {
  const { nodes } = buildNamed({ 그림: ['#번호:A_NO'] });
  // The only node gets another type, so no entity remains and the summary is the one for an empty
  // model.
  const model = { nodes: [{ ...nodes[0], type: 'imageNode' }], edges: [], attrs: [] };
  expect((await infer(model as unknown as ModelRecord)).summary).toBe('분석할 엔터티가 없습니다.');
});

test('looking names up finds what comparing all entities would', async () => {
  // A fixed start makes every run pick the same names, so a failure can be repeated.
  let seed = 1;
  const pick = <Item>(list: Item[]): Item => {
    // The product stays far below 2^53, so the arithmetic is exact. The first step gives 48271,
    // and 48271 % 8 is 7, so the first of the eight bases to be picked is 'ID'.
    seed = (seed * 48271) % 2147483647;
    return list[seed % list.length];
  };
  const bases = ['', 'A', 'AB', 'ABS', 'A_', '고객', '고객 ', 'ID'];
  // Empty strings, blanks, doubled underscores and mixed case are included because cutting a tail
  // off a name is most likely to go wrong there.
  const tails = ['', '_', ' ', 'ID', '_id', '__ID', ' 번호', '번호', '_코드', 'NO', 'X'];
  for (let round = 0; round < 300; round++) {
    const model = buildNamed({ 가: [], 나: [], 다: [], 라: [] });
    for (const node of model.nodes)
      Object.assign(node.data, { entityName: pick(bases), physicalName: pick(bases) });
    for (const group of model.attrs) {
      group.items = [1, 2, 3].map(() => ({
        ...createEmptyAttr(),
        text: pick(bases) + pick(tails),
        physicalName: pick(bases) + pick(tails),
        isIdentifier: pick([true, false]),
      }));
    }
    const candidates = prepare(readEntities(model));
    // The slow way: each of the six pairs is weighed in both directions and the better score kept.
    const scores = candidates.flatMap((a, i) =>
      candidates.slice(i + 1).map((b) => Math.max(weigh(a, b).points, weigh(b, a).points)),
    );
    // Only sorted scores are compared, so the order among equals doesn't matter. Zeros are dropped
    // because a pair without evidence yields no suggestion.
    expect((await infer(model, 0)).suggestions.map((found) => found.matchScore)).toEqual(
      scores.filter((score) => score > 0).sort((a, b) => b - a),
    );
  }
});
