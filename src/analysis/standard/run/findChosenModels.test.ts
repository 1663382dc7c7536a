/*
 * Checks which open models `findChosenModels` takes for the chosen ones when all open ones are
 * named 원무. The first table holds choices that can be resolved, the second those that must fail
 * with a message for the user.
 */
import { expect, test } from 'vitest';
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import { keyOfProject } from '@/core/state/projectKey';
import { buildModel } from '../../../../test/buildModel';
import { findChosenModels } from './findChosenModels';

/** The file that a model comes from, as "v1" in "new.v1". */
const fileOf = (key: string): string | undefined => key.split('.')[1];

/**
 * Both arguments are keys parted by spaces. A chosen "old.v2" is noted as "원무 (v2)", and `other`
 * counts as left out in every case.
 */
const find = (chosen: string, open: string) =>
  findChosenModels(
    {
      scope: 'project',
      leftOut: ['other'],
      selectedModels: chosen
        .split(' ')
        .map((key) => ({ key, name: fileOf(key) ? `원무 (${fileOf(key)})` : '원무' })),
      analysisCriteria: DEFAULT_CRITERIA,
    },
    open.split(' ').map((model) => {
      // "new@인사" puts the model `new` in the project 인사; without an @ it is in 병원, whose analysis
      // is asked for.
      const [key, projectNm = '병원'] = model.split('@');
      return buildModel({}, [], { key, modelName: '원무', projectNm, sourceFileName: fileOf(key) });
    }),
    keyOfProject('병원'),
  ).map(({ key }) => key);

// Keys come back in the order of choice, not of opening: "old stays" against "stays new" gives
// `new` first.
test.each([
  ['one that was opened again', 'old', 'new', ['new']],
  ['two that were opened again', 'old1 old2', 'new1 new2', ['new1', 'new2']],
  ['one that was opened again beside one that was left out', 'old', 'other new', ['new']],
  ['the version that was chosen when both were opened again', 'old.v2', 'new.v1 new.v2', ['new.v2']],
  ['one that stayed beside one that was opened again', 'old stays', 'stays new', ['new', 'stays']],
])('of models with one name, the analysis takes %s', (_, chosen, open, found) => {
  expect(find(chosen, open)).toEqual(found);
});

// With `old` gone and both `new1` and `new2` open, two candidates stand against one missing model,
// so neither is taken.
test.each([
  ['one of two that were opened again', 'old', 'new1 new2', '여러 개 열려 있어'],
  ['one that was left out', 'old', 'other', '열려 있지 않습니다'],
  ['another chosen one', 'old stays', 'stays', '열려 있지 않습니다'],
  ['one that left the project', 'old', 'old@인사', '"인사" 프로젝트에 있습니다'],
  ['one that was opened again in another project', 'old', 'new@인사', '"인사" 프로젝트에 있습니다'],
])(
  'of models with one name, the analysis never takes %s for the one that was closed',
  (_, chosen, open, reason) => {
    expect(() => find(chosen, open)).toThrow(reason);
  },
);
