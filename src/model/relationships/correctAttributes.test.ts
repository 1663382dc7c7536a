/*
 * Checks correctAttributes on small models: what it writes into the corrected entity, what reaches
 * the children and which corrections it refuses. Corrections go in through one helper, refusals
 * come back as text through another, and the rows of parent and child are compared with what they
 * should be. A row is its symbol and its name, so '#가' is an identifier; a colon puts a physical
 * name behind it.
 */
import { expect, test } from 'vitest';
import type { AttrItem } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, lineOf, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { correctAttributes } from './correctAttributes';
import { removeRelationship } from './removeRelationship';

/**
 * The keys of `fields` are whole attribute ids such as '갑.가', and the part before the dot is the
 * entity. '고객.' is thus the attribute of 고객 that has no name.
 */
const correct = (model: ModelRecord, fields: Record<string, Partial<AttrItem>>) =>
  correctAttributes(
    model,
    Object.entries(fields).map(([attrId, given]) => ({
      entityId: attrId.split('.')[0],
      attrId,
      fields: given,
    })),
  );

const reasons = ({ refused }: ReturnType<typeof correct>) =>
  refused.map(({ correction, reason }) => `${correction.attrId}: ${reason}`);

test('a key keeps its name, and goes with its line, when its identifier gets other names', () => {
  const model = buildModel({ 고객: ['#고객번호:CUST_NO'], 주문: ['#번호'] }, [
    ['고객', '주문', 'NR', { 고객번호: '주문자' }],
  ]);
  // Nothing but the physical name tells whose key this is.
  lineOf(model, '고객', '주문').data!.nameMaps = [];
  // Both names change at once, so CUST_NO, the only trace of the key, is gone afterwards. Before
  // that, the line must have noted 주문자 as the key.
  const { model: next } = correct(model, { '고객.고객번호': { text: '회원번호', physicalName: 'MBR_NO' } });
  expect([rowsOf(next, '고객'), rowsOf(next, '주문')]).toEqual([['#회원번호'], ['#번호', '*주문자']]);
  expect(faultsOf(next)).toEqual([]);
  const { model: cut } = removeRelationship(next, next.edges[0].id);
  expect(rowsOf(cut, '주문')).toEqual(['#번호']);
});

const ENTITIES = { 갑: ['#가', '#나', '다', '라'], 을: ['#순번'] };
const LINES: Relation[] = [['갑', '을']];

// Refusals spread: in the fourth case 라 stays, so 다 can't take its name; 다 then keeps its own,
// which refuses 가, and that in turn refuses 나. Of two that want one name, the first gets it. The
// child's rows are the same in every case.
test.each<[string, Record<string, string>, string[], string[]]>([
  ['names are swapped', { 가: '나', 나: '가' }, ['#나', '#가', '다', '라'], []],
  ['a name is taken', { 가: '다' }, ['#가', '#나', '다', '라'], ["갑.가: '다' 속성이 이미 있습니다."]],
  [
    'two get one name',
    { 가: '마', 나: '마' },
    ['#마', '#나', '다', '라'],
    ["갑.나: '마' 속성이 이미 있습니다."],
  ],
  [
    'a name is free only if another one goes',
    { 가: '다', 다: '라', 나: '가' },
    ['#가', '#나', '다', '라'],
    [
      "갑.다: '라' 속성이 이미 있습니다.",
      "갑.가: '다' 속성이 이미 있습니다.",
      "갑.나: '가' 속성이 이미 있습니다.",
    ],
  ],
  [
    'names are emptied',
    { 가: '', 다: '' },
    ['#가', '#나', '', '라'],
    ['갑.가: 식별자와 관계선에 연결된 속성의 이름은 비울 수 없습니다.'],
  ],
  ['an emptied name goes to another one', { 라: '다', 다: '' }, ['#가', '#나', '', '다'], []],
  ['an attribute is gone', { 없음: '마' }, ['#가', '#나', '다', '라'], ['갑.없음: 속성을 찾을 수 없습니다.']],
])('%s: every key still has its source', (_, names, rows, expectedReasons) => {
  const model = buildModel(ENTITIES, LINES);
  const answer = correct(
    model,
    Object.fromEntries(Object.entries(names).map(([name, text]) => [`갑.${name}`, { text }])),
  );
  expect([rowsOf(answer.model, '갑'), reasons(answer)]).toEqual([rows, expectedReasons]);
  expect([rowsOf(answer.model, '을'), faultsOf(answer.model)]).toEqual([['#가', '#나', '#순번'], []]);
});

test('types follow to the keys that were not corrected themselves, and these are counted', () => {
  const model = buildModel({ 부서: ['#부서번호'], 사원: ['#사번'], 급여: ['#월'] }, [
    ['부서', '사원'],
    ['부서', '급여'],
  ]);
  const { model: next, followers } = correct(model, {
    '부서.부서번호': { dataType: 'NUMERIC', dataLength: '10' },
    '급여.부서번호': { dataType: 'CHAR' },
  });
  // The key is the first row in both children. Only the one in 사원 counts as a follower, since 급여
  // was given CHAR by its own correction.
  const types = next.attrs.map(({ items }) => items[0].dataType);
  expect([types, followers]).toEqual([['NUMERIC', 'NUMERIC', 'CHAR'], 1]);
});

test('an identifier that gets its first name reaches the children', () => {
  const model = buildModel({ 고객: ['#:CUST_NO'], 주문: ['#번호'], 상세: ['순번'] }, [
    ['고객', '주문'],
    ['주문', '상세'],
  ]);
  // Without these rows, the key in both children can only be one that the correction has brought.
  model.attrs[1].items.shift();
  model.attrs[2].items.splice(0, 1);
  const { model: next } = correct(model, { '고객.': { text: '고객번호' } });
  expect(rowsOf(next, '주문')).toContain('#고객번호');
  expect(rowsOf(next, '상세')).toContain('#고객번호');
});

test('what is corrected to the value it has changes nothing', () => {
  const model = buildModel(ENTITIES, LINES);
  // `toBe` wants the very same object: an item whose fields already have the given values is not
  // copied, so nothing is written.
  expect(correct(model, { '갑.가': { text: '가' } }).model).toBe(model);
});
