import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { leaveOut, tickedModels } from './scope';

const open = (key: string) => buildModel({}, [], { key, modelName: key.split(' ')[0] });
const [shop, stock] = [open('shop'), open('stock')];

test.each([
  ['a model that could not be ticked yet counts as ticked', ['shop', 'stock', 'orders'], ['shop', 'orders']],
  ['so does a ticked one that comes back out of its file', ['shop again', 'stock'], ['shop again']],
  ['one that was left out stays so when it comes back', ['shop', 'stock again'], ['shop']],
])('%s', (_, keys, ticked) => {
  const leftOut = leaveOut([shop, stock], ['shop']);
  // Another choice, while the model is closed, doesn't forget it.
  for (const scope of [leftOut, leaveOut([shop], ['shop'], leftOut)]) {
    const found = tickedModels(keys.map(open), { ticked: ['shop'], leftOut: scope });
    expect(found.map(({ key }) => key)).toEqual(ticked);
  }
});

test('a choice that an earlier version kept still holds, also for models that have come since', () => {
  const scope = { ticked: ['shop'], offered: ['shop', 'stock'] };
  const found = tickedModels(['shop', 'stock', 'orders'].map(open), scope);
  expect(found.map(({ key }) => key)).toEqual(['shop', 'orders']);
});
