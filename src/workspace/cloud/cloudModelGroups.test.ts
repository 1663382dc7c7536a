/*
 * Checks which cloud models a filter lets through, in what order they are grouped, and which view
 * a project starts with. The grouping cases share one list and compare only project and model
 * names. Date formatting is tested separately.
 */
import { expect, test } from 'vitest';
import type { CloudModelSummary } from '@/account/client/cloudModels';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { firstViews, groupCloudModels } from './cloudModelGroups';

const listed = (mdlrmdlId: string, modelNm: string, projectNm = '', mdlrmdlScd = '001') =>
  ({ mdlrmdlId, modelNm, modelDc: '', projectNm, mdlrmdlScd }) as CloudModelSummary;

const MODELS = [
  listed('1', '영업', '나'),
  listed('2', '재고', '가'),
  listed('3', 'Sales', '나'),
  listed('4', '옛것', '가', '999'),
  listed('5', '메모'),
];
/**
 * Both go against the usual order: id 1 is older than 3, and 나 sorts after 가.
 */
const favorites = { models: new Set(['1']), projects: new Set(['나']) };

const shown = (text: string, hasDeleted = false) =>
  groupCloudModels(MODELS, { text, hasDeleted }, favorites).map(({ project, models }) => [
    project,
    models.map(({ modelNm }) => modelNm).join(),
  ]);

// Higher ids come first, so 옛것 (4) precedes 재고 (2) once deleted models count. Searching 가 matches
// the project name, not a model's.
test.each([
  {
    text: '',
    hasDeleted: false,
    groups: [
      ['', '메모'],
      ['나', '영업,Sales'],
      ['가', '재고'],
    ],
  },
  {
    text: '',
    hasDeleted: true,
    groups: [
      ['', '메모'],
      ['나', '영업,Sales'],
      ['가', '옛것,재고'],
    ],
  },
  { text: 'SAL', hasDeleted: false, groups: [['나', 'Sales']] },
  { text: '가', hasDeleted: false, groups: [['가', '재고']] },
])('"$text" finds $groups', ({ text, hasDeleted, groups }) => {
  expect(shown(text, hasDeleted)).toEqual(groups);
});

test('at first a project shows its favourites', () => {
  expect([...firstViews(MODELS, favorites)]).toEqual([['나', 'favorites-only']]);
});

// Eight digits without a time stay as they are.
test.each([
  ['20240305091500', '2024년3월5일 09:15:00'],
  ['20240305', '20240305'],
  ['', ''],
])('"%s" reads "%s"', (text, shownText) => {
  expect(formatCompactDateTime(text)).toBe(shownText);
});
