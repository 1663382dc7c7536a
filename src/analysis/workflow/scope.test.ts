/*
 * Checks how the choice of models holds up when models close, return under another key, or appear
 * for the first time. Each row opens a set of models by key and lists the keys that should count
 * as ticked after only `shop` was ticked among three.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { leaveOut, tickedModels } from './scope';

/** A model by its name, the file it comes from, and how often it was opened. */
const open = (key: string) => {
  // For `shop@old again` the name is `shop` and the file `old`, while the whole string stays the
  // key. So `again` stands for the same model under a new key.
  const [modelName, sourceFileName] = key.split(' ')[0].split('@');
  return buildModel({}, [], { key, modelName, sourceFileName });
};
const [shop, stock, old] = [open('shop'), open('stock'), open('shop@old')];

test.each([
  ['a model that could not be ticked yet counts as ticked', ['shop', 'stock', 'orders'], ['shop', 'orders']],
  ['so does a ticked one that comes back out of its file', ['shop again', 'stock'], ['shop again']],
  ['one that was left out stays so when it comes back', ['shop', 'stock again'], ['shop']],
  ['so does one of two versions', ['shop again', 'shop@old again'], ['shop again']],
  ['so does that version alone', ['shop@old again'], []],
])('%s', (_, keys, ticked) => {
  const leftOut = leaveOut([shop, stock, old], ['shop']);
  // Another choice, while the model is closed, doesn't forget it.
  for (const scope of [leftOut, leaveOut([shop], ['shop'], leftOut)]) {
    // `orders` is in no note, so it counts as ticked although `ticked` lacks it.
    const found = tickedModels(keys.map(open), { ticked: ['shop'], leftOut: scope });
    expect(found.map(({ key }) => key)).toEqual(ticked);
  }
});

test('a choice that an earlier version kept still holds, also for models that have come since', () => {
  const scope = { ticked: ['shop'], offered: ['shop', 'stock'] };
  const found = tickedModels(['shop', 'stock', 'orders'].map(open), scope);
  expect(found.map(({ key }) => key)).toEqual(['shop', 'orders']);
});
