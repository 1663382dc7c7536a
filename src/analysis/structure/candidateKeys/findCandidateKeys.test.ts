/*
 * Checks the local rules, the prompt, the reading of replies and the sorting out of keys on small
 * built models. In their rows # marks the primary key, * a required attribute, and a colon
 * precedes the physical name.
 */
import { expect, test } from 'vitest';
import { readEntities } from '@/analysis/structure/readEntities';
import { buildModel } from '../../../../test/buildModel';
import { candidateKeyQuestion, sortOutKeys } from './findCandidateKeys';

/**
 * With no entities given, the local rules know no identifiers of others. Reading and prompting do
 * not depend on that list.
 */
const { locally, read, prompt } = candidateKeyQuestion([]);
const customer = (...rows: string[]) => readEntities(buildModel({ 고객: rows }));

// In the first case 이메일 counts for being required and 추천번호 for its word 번호, but only 이메일 is
// recommended: 추천번호 does not begin with 고객, so its whole name is tested and fails. Three key
// attributes in the second case exceed the limit of two.
test.each([
  [['#고객번호', '*이메일:EMAIL', '추천번호:REF_NO', '메모'], ['이메일', '추천번호'], 1, 'PK가 적절함'],
  [['#가', '#나', '#다', '*번호:CUST_NO', '*:NAME'], ['번호', 'NAME'], 1, '복합 PK가 복잡함'],
  [[], [], 0, 'PK가 정의되지 않음'],
])('by rules, %j has the keys %j, %i of them to recommend', (rows, keys, recommendedCount, reason) => {
  const [entity] = customer(...rows);
  const found = locally(entity);
  expect(found.candidateKeys.flatMap(({ attributes }) => attributes)).toEqual(keys);
  expect(found.alternateKeys).toHaveLength(recommendedCount);
  expect(found.currentPKAnalysis.reason).toBe(reason);
  expect(found.summary).toContain(`${keys.length}개 후보키 도출됨.`);
});

// Without the entity's name, 고객번호 leaves 번호 and passes, while 상태코드 stays whole and fails. 이메일 in
// 문의 is refused because it identifies 회원.
test('by rules only what its name says to be unique is recommended as an alternate key', () => {
  const model = buildModel({
    고객: [
      '#일련번호',
      '고객번호',
      '고객 코드',
      '상태코드',
      '등록자ID',
      '계약번호',
      '이메일주소',
      '이메일수신여부',
    ],
    회원: ['#이메일', '회원ID'],
    문의: ['#문의번호', '이메일', '담당자이메일', ':MAIL'],
  });
  const entities = readEntities(model);
  const rules = candidateKeyQuestion(entities).locally;
  const recommended = entities.map((entity) => rules(entity).alternateKeys.flatMap((key) => key.attributes));
  expect(recommended).toEqual([['고객번호', '고객 코드', '이메일주소'], ['회원ID'], ['MAIL']]);
});

test('the primary key is taken out of an answer, and out of what its summary counts', () => {
  // The first key is the whole primary key in another order and goes; the second is only a part of
  // it and stays.
  const attributes = [['NO', '가 (GA)'], ['가'], ['메일']];
  const reply = [
    {
      candidateKeys: attributes.map((names) => ({ attributes: names })),
      alternateKeyRecommendation: { alternateKeys: [{ attributes: ['no', 'GA'] }] },
      summary: '3개 후보키, 3개 후보키',
    },
  ];
  const [found] = read(JSON.stringify(reply), customer('#가:GA', '#no', '메일'));
  expect(found?.candidateKeys.map((key) => key.attributes)).toEqual([['가'], ['메일']]);
  expect(found?.alternateKeys).toEqual([]);
  // Only the first number is replaced, here 3 by 2, since the pattern matches once.
  expect(found?.summary).toBe('2개 후보키, 3개 후보키');
});

test('what has the wrong kind in an answer counts as missing', () => {
  const [found] = read(
    '[{"candidateKeys": [{"attributes": "번호", "confidence": 3, "pros": [1, "짧다"]}, 5], "alternateKeyRecommendation": {"alternateKeys": null}, "currentPKAnalysis": "좋다", "summary": "키 없음"}]',
    customer('#번호'),
  );
  // Only an explicit false makes the primary key inappropriate, so an unreadable verdict leaves
  // true. The summary alone is enough to keep this answer.
  expect(found).toMatchObject({
    candidateKeys: [{ attributes: [], confidence: '', pros: ['짧다'] }],
    alternateKeys: [],
    currentPKAnalysis: { isAppropriate: true, reason: '분석 불가' },
  });
  // None of these yields an attribute name, a reason or a summary, so each counts as no answer.
  const unreadable = ['null', '{}', '{"candidateKeys": [{"attributes": null}], "summary": 7}'];
  for (const answer of unreadable) expect(read(`[${answer}]`, customer('#번호'))).toEqual([undefined]);
});

test('the prompt marks what is known of an attribute', () => {
  const model = buildModel({ 고객: ['#고객번호:CUST_NO', '메일'] });
  Object.assign(model.attrs[0].items[0], { dataType: 'VARCHAR' });
  model.attrs[0].uniqueKeys = [['고객.메일']];
  expect(prompt(readEntities(model))).toContain(
    '### 1. 고객\n속성:\n1. 고객번호 (CUST_NO) [VARCHAR] [PK] [NOT NULL]\n2. 메일 [UNIQUE]\n',
  );
});

test('an alternate key is recommended if the entity has its attributes, however the answer calls them', () => {
  // The last form loses its number, brackets and spaces and becomes 메일(mail), which equals the
  // name and physical name joined.
  const own = [['메일'], ['메일(MAIL)'], ['2. 메일 (MAIL) [VARCHAR] [NOT NULL]']];
  // The last key is dropped whole, since 사번 is unknown and 메일 alone would be a stricter key.
  const alternateKeys = [...own, ['사번'], ['메일', '사번']].map((attributes) => ({ attributes }));
  const reply = JSON.stringify([{ alternateKeyRecommendation: { alternateKeys } }]);
  const [found] = read(reply, customer('#번호', '메일:MAIL'));
  expect(found?.alternateKeys.map((key) => key.attributes)).toEqual(own);
});

test('a key keeps meaning the attributes it was found for, and is left out once one of them has gone', () => {
  const entities = customer('#번호', '국가:NATION', '전화', '메일');
  const alternateKeys = [['nation', '전화'], ['메일'], ['국가', '팩스']].map((attributes) => ({
    attributes,
  }));
  const reply = JSON.stringify([{ alternateKeyRecommendation: { alternateKeys } }]);
  const [analysis] = read(reply, entities);
  if (!analysis) throw new Error('The reply was not read');
  const entries = [{ entityId: '고객', entityName: '고객', analysis }];
  expect(sortOutKeys(entries, entities).keys).toEqual(
    new Map([['고객', [['고객.국가', '고객.전화'], ['고객.메일']]]]),
  );

  const [entity] = entities;
  const [no, nation, phone, mail] = entity.attributes;
  // 전화 is gone, and 국가 and 메일 have swapped names. Matching by name would now pick the wrong
  // attribute for the key 메일; its id still finds the right one.
  const renamed = [no, { ...nation, name: '메일' }, { ...mail, name: '국가' }];
  expect(sortOutKeys(entries, [{ ...entity, attributes: renamed }])).toEqual({
    keys: new Map([['고객', [[mail.id]]]]),
    gone: [`고객(nation, ${phone.name})`],
  });
});
