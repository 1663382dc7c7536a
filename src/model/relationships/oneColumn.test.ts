import { expect, test } from 'vitest';
import { buildModel, type Relation } from '../../../test/buildModel';
import { ModelDraft } from './modelDraft';
import { isOneColumn } from './oneColumn';

/** 회의 and 회원 have the code of their country, 회의 and 참석 one of their own. */
const COUNTRY: [Record<string, string[]>, Relation[]] = [
  { 국가: ['#코드'], 회원: ['#회원번호'], 지부: ['#지부번호'], 회의: ['#코드'], 참석: ['#순번'] },
  [
    ['국가', '회원'],
    ['국가', '지부'],
    ['지부', '회의', 'IR', { 코드: '국가코드' }],
    ['회원', '참석'],
  ],
];

test.each<[what: string, isOne: boolean, one: string, other: string, typeof COUNTRY?]>([
  ['a telling name', true, '갑.회사번호', '을.회사번호', [{ 갑: ['#회사번호'], 을: ['#회사번호'] }, []]],
  ['a telling column', true, '갑.ID', '을.ID', [{ 갑: ['#ID:CUST_ID'], 을: ['#ID:cust_id'] }, []]],
  [
    'another column',
    false,
    '갑.회사번호',
    '을.회사번호',
    [{ 갑: ['#회사번호:CO'], 을: ['#회사번호:CORP'] }, []],
  ],
  ['a bare name', false, '갑.번호', '을.번호', [{ 갑: ['#번호:no'], 을: ['#번호:no'] }, []]],
  [
    'a bare name with a number',
    false,
    '갑.id_dup1',
    '을.id_dup1',
    [{ 갑: ['#id_dup1'], 을: ['#id_dup1'] }, []],
  ],
  ['a bare name passed on by two lines and by one', true, '참석.코드', '지부.코드'],
  ['a bare name from another table', false, '참석.코드', '회의.코드'],
])('%s makes one column: %s', (_what, isOne, one, other, [entities, relations] = COUNTRY) => {
  const model = buildModel(entities, relations);
  const [a, b] = [one, other].map((id) => {
    const entityId = id.split('.')[0];
    const item = model.attrs.flatMap(({ items }) => items).find((each) => each.id === id);
    if (!item) throw new Error(id);
    return { entityId, item };
  });
  const draft = new ModelDraft(model);
  expect([isOneColumn(draft, a, b), isOneColumn(draft, b, a)]).toEqual([isOne, isOne]);
});
