import { expect, test } from 'vitest';
import { buildModel } from '../../../../test/buildModel';
import { matchChosenModels } from './findChosenModels';

const open = (key: string) => buildModel({}, [], { key, modelName: '고객관리', projectNm: '통합고객' });
const chosen = [
  { key: 'older', name: '고객관리' },
  { key: 'newer', name: '고객관리' },
];

test.each([
  { when: 'the older copy was closed', keys: ['newer'], found: [undefined, 'newer'] },
  { when: 'both were opened again', keys: ['again 1', 'again 2'], found: ['again 1', 'again 2'] },
  { when: 'one of them was opened again', keys: ['again'], found: ['again', undefined] },
])('no open model is analysed twice once $when', ({ keys, found }) => {
  const models = matchChosenModels(chosen, keys.map(open), 'project_통합고객');
  expect(models.map((model) => model?.key)).toEqual(found);
});
