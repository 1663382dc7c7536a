/*
 * Checks the scores, the ranking and the handling of damaged rulesets by running the whole
 * analysis on small models from `buildModel`. The helpers shorten a result to the part that a test
 * compares, and they start from the default criteria, so a change to those defaults can change the
 * expected numbers.
 */
import { expect, test } from 'vitest';
import { defaultCoreEntityCriteria } from '@/analysis/criteria/coreEntityCriteria';
import { setAt } from '@/core/support/nested';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, type Relation } from '../../../../test/buildModel';
import { analyzeCoreEntities, type JoinedPair } from './analyzeCoreEntities';

/**
 * Showing all entities keeps `minScore` and `topN` from hiding any that a test looks at.
 */
const everything = setAt(defaultCoreEntityCriteria, 'result.showAllEntities', true);

/**
 * `breathe` resolves at once here, as no other work needs a turn in between.
 */
const analyse = async (model: ModelRecord, ruleset = everything, inferred: JoinedPair[] = []) =>
  (await analyzeCoreEntities(model, ruleset, inferred, async () => {})).entities;

const scoresOf = async (entities: Record<string, string[]>, relations?: Relation[], ruleset = everything) =>
  (await analyse(buildModel(entities, relations), ruleset)).map(
    ({ name, scores: { structural, semantic, attribute, total } }) => [
      name,
      structural,
      semantic,
      attribute,
      total,
    ],
  );

test('lines, names and attributes make the score', async () => {
  // Nine plain attributes join the number and the two dates, which makes twelve in all.
  const others = Array.from({ length: 9 }, (_, i) => `속성${i}`);
  const customer = ['#고객번호', '등록일시', '수정일시', ...others];
  const children = { 가: [], 나: [], 다: [], 라: [] };
  const scores = await scoresOf({ 고객: customer, ...children }, [
    ['고객', '가'],
    ['고객', '나'],
    ['고객', '다'],
    ['고객', '라', 'NR'],
  ]);
  expect(scores[0]).toEqual(['고객', 5.45, 7.9, 6, 6.35]);
  expect(await scoresOf({ 코드: ['가', '나', '다'] })).toEqual([['코드', 1, 2.9, 2.1, 1.9]]);
});

test.each([
  ['고객이력', 6.4],
  ['고객정보이력', 6.9],
  ['주문상세내역관리테이블', 8.2],
])('the name %s alone gives %d', async (name, score) => {
  // Index 2 is the semantic score in the rows of `scoresOf`, after the name and the structural
  // score. The other groups don't matter here.
  expect((await scoresOf({ [name]: [] }))[0][2]).toBe(score);
});

test('ranks follow the total, equals the model; only good ones are shown, if there are any', async () => {
  // 코드 comes first in the model but ranks last, which shows that the total decides. 상품 and 고객 tie,
  // and the stable sort leaves them in model order.
  const model = buildModel({ 코드: [], 상품: ['#번호'], 고객: ['#번호'] });
  const ranks = async (ruleset = everything) =>
    (await analyse(model, ruleset)).map(({ rank, name }) => `${rank} ${name}`);
  expect(await ranks()).toEqual(['1 상품', '2 고객', '3 코드']);
  expect(await ranks({ ...everything, result: { showAllEntities: false, minScore: 3, topN: 1 } })).toEqual([
    '1 상품',
  ]);
  // Where none is good enough, the best ones are shown.
  const strict = { showAllEntities: false, minScore: 9, topN: 2 };
  // No total reaches 9, so the minimum is dropped while `topN` still cuts the list to two.
  expect(await ranks({ ...everything, result: strict })).toEqual(['1 상품', '2 고객']);
});

test('suggestions count like lines', async () => {
  const model = buildModel({ 고객: ['#번호'], 주문: [], 상품: [] }, [['고객', '주문', 'UR']]);
  // 고객 is the parent in the drawn line and the child in this pair, so it must end up with one
  // child and one parent.
  const inferred = [{ source: '상품', target: '고객', isIdentifying: true }];
  const entities = await analyse(model, everything, inferred);
  const { structural } = entities.find(({ id }) => id === '고객')?.scores.details ?? {};
  expect(structural).toMatchObject({ nonIdentifyingChildCount: { count: 1 }, parentCount: { count: 1 } });
});

test.each([
  ['weights below zero', 'structural.weight', -1],
  ['a rule without a weight', 'structural.rules.parentCount', { enabled: true, weight: null }],
  ['no rules', 'semantic.rules', {}],
  ['texts for numbers', 'attribute.rules.columnCount.scoring', { perColumn: 'x' }],
])('%s still give numbers', async (_what, path, value) => {
  // Drops the name and keeps the three group scores and the total.
  const [[, ...scores]] = await scoresOf({ 고객: ['#번호'] }, [], setAt(everything, path, value));
  // `Number.isFinite` refuses NaN and also values that aren't numbers, such as null or a string.
  expect(scores.every(Number.isFinite)).toBe(true);
});
