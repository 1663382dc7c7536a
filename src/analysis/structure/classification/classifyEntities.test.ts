/*
 * Checks how entities are classified by keywords, how names are put together, how replies are
 * matched to entities and what the prompt says. The functions under test come from one question
 * built with the default criteria, so changes to these defaults can alter the expected values.
 * Entities are built from short name and attribute notations, and no language model is asked.
 */
import { expect, test } from 'vitest';
import { defaultEntityClassificationCriteria as criteria } from '@/analysis/criteria/classificationCriteria';
import { tellRest } from '@/analysis/structure/frame/askAboutEntities';
import { readEntities } from '@/analysis/structure/readEntities';
import { buildNamed } from '../../../../test/buildNamed';
import { type Classification, classificationQuestion, suggestName } from './classifyEntities';

const { locally, read, prompt } = classificationQuestion(criteria);
const entitiesOf = (entities: Record<string, string[]>) => readEntities(buildNamed(entities));

// The last column is the name that the same classes would yield had a language model found them.
// 등급 matches no area itself, so its attribute 고객코드 decides on 고객, yet the 코드 in it doesn't make
// the entity a code table. 주문 goes by its own name in spite of that attribute, and its area is too
// vague for a name.
test.each([
  ['고객주소', [], '고객', '기본', '고객'],
  ['상품가격이력', [], '상품/서비스', '이력', '상품/서비스이력'],
  ['공통코드', [], '시스템공통', '코드', '시스템공통코드'],
  ['customer_log', [], '고객', '로그', '고객로그'],
  ['등급', ['고객코드'], '고객', '기본', '고객'],
  ['주문', ['고객코드'], '도메인업무', '기본', ''],
])(
  'keywords put %s %j into %s, %s, and suggest no name',
  (name, attributes, domainName, typeName, suggestion) => {
    const [entity] = entitiesOf({ [name]: attributes });
    const found = locally(entity);
    expect(found).toMatchObject({ domainName, typeName, confidence: 'low' });
    expect(suggestName(found, criteria.namingSuggestion)).toBe('');
    // Lifting the mark of keyword answers is all it takes to get a suggestion from the same
    // classes.
    const ofLlm = { ...found, isLocalClassification: false };
    expect(suggestName(ofLlm, criteria.namingSuggestion)).toBe(suggestion);
  },
);

test('a suggested name is made of area, business and kind', () => {
  const found = {
    subjectAreaName: '주문',
    businessName: '상세',
    typeKey: 'detail',
    typeName: '내역',
  } as Classification;
  // The subject area 주문 comes first, then 상세, then the kind 내역; the basic kind adds nothing.
  expect(suggestName(found, criteria.namingSuggestion)).toBe('주문상세내역');
  expect(suggestName({ ...found, typeKey: 'basic' }, criteria.namingSuggestion)).toBe('주문상세');
  expect(suggestName(found, { ...criteria.namingSuggestion, enabled: false })).toBe('');
});

/**
 * An index or name left undefined disappears in JSON.stringify, which is how answers without a
 * number are made.
 */
const answer = (domainKey: string, entityIndex?: unknown, entityName?: string) => ({
  ...{ domainKey, typeKey: 'basic', entityIndex, entityName },
});

// Expected values are area keys by position in the batch of three. Numbers start at 1, so 4 is too
// high; a name that fits exactly one entity outweighs the number.
test.each<[string, unknown[], (string | undefined)[]]>([
  ['stands by its number', [answer('c', 3), answer('a', 1)], ['a', undefined, 'c']],
  ['gives way to a later one of its number', [answer('a', 1), answer('b', 1)], ['b', undefined, undefined]],
  ["with a number too high is nobody's", [answer('a', 4), answer('b', 2)], [undefined, 'b', undefined]],
  [
    'stands where it belongs behind an empty one',
    [null, answer('b', 2), answer('c', 3)],
    [undefined, 'b', 'c'],
  ],
  [
    'goes to the entity that it names',
    [answer('b', 1, ' 나_'), answer('c', 2, '3. 다(구) (C)')],
    [undefined, 'b', 'c'],
  ],
  [
    'goes to the entity whose table it names',
    [answer('b', 1, 'NA'), answer('c', 2, '다(구)')],
    [undefined, 'b', 'c'],
  ],
  [
    'stands by its number if others bear its name',
    [answer('a', 1, '나'), answer('b', 2, '나')],
    ['a', 'b', undefined],
  ],
  ['stands by its place when none has a number', [answer('a'), answer('b')], ['a', 'b', undefined]],
  ['without its keys is none', [{ domainKey: 'a' }, null, answer('c')], [undefined, undefined, 'c']],
])('an answer %s', (_what, elements, expected) => {
  // 나 has the table name NA, and the brackets in 다(구) belong to its name. The words around the
  // array check that it is found within other text.
  const batch = entitiesOf({ 가: [], '나:NA': [], '다(구)': [] });
  const found = read(`결과: ${JSON.stringify(elements)} 끝`, batch);
  expect(found.map((classification) => classification?.domainKey)).toEqual(expected);
});

test('tables without logical names get their own answers, too', () => {
  // Gives both entities the same logical name, so that only the physical names tell them apart.
  const batch = entitiesOf({ BANK: [], PAYMENT: [] }).map((entity) => ({
    ...entity,
    name: '새엔터티명',
    physicalName: entity.name,
  }));
  expect(prompt(batch)).toContain('2. 엔터티명: PAYMENT');
  // The number points to BANK, but the name PAYMENT moves the answer to the second place.
  const found = read(JSON.stringify([answer('b', 1, 'PAYMENT')]), batch);
  expect(found.map((classification) => classification?.domainKey)).toEqual([undefined, 'b']);
});

test('the prompt tells of names and the first attributes', () => {
  // 번호 has both names and is written with the physical one in brackets; EMAIL has just a physical
  // name, which then stands alone.
  const text = prompt(entitiesOf({ 고객: ['#번호:NO', ':EMAIL'], 빈것: [] }));
  expect(text).toContain('1. 엔터티명: 고객\n   속성: 번호(NO), EMAIL\n2. 엔터티명: 빈것\n   속성: 없음');
  expect(text).toContain('- etc: 기타 (위 분류에 해당하지 않는 경우)');
});

test('another limit of columns has all asked anew', () => {
  const other = classificationQuestion({ ...criteria, maxAttributesForLLM: 20 });
  // An empty batch gives the wording that stands for the criteria. The limit of 20 adds a line to
  // the other question's wording, so the two differ.
  const cut = { isCutShort: true, openCount: 1, wording: prompt([]) };
  expect(tellRest(cut, other)).toContain('기준이 바뀌어 다시 실행하면 모두 묻습니다');
});
