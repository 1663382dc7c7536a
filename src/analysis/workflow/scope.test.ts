import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { tickedModels } from './scope';

test('a model that could not be ticked yet counts as ticked, such as one that comes back out of its file', () => {
  const open = (key: string) => buildModel({}, [], { key });
  const models = [open('shop'), open('stock'), open('shop again')];
  const scope = { ticked: ['shop'], offered: ['shop', 'stock'] };
  expect(tickedModels(models, scope).map(({ key }) => key)).toEqual(['shop', 'shop again']);
});
