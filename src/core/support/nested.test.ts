/*
 * Checks that stored settings are completed from defaults without losing valid choices, and that
 * changing one path copies only the records on the way.
 */
import { expect, test } from 'vitest';
import { completeFrom, setAt } from './nested';

const defaults = { on: true, result: { score: 70, all: false }, list: ['a', 'b'], mappings: { x: 1, y: 2 } };

test.each([
  [undefined, defaults],
  ['text', defaults],
  [{ result: { score: 0 } }, { ...defaults, result: { score: 0, all: false } }],
  [{ result: null, list: 'a', on: 'yes' }, defaults],
  [
    { list: [], mappings: { z: 3 }, other: 1 },
    { ...defaults, list: [], mappings: { z: 3 }, other: 1 },
  ],
])('a stored %j keeps what it has and gets the rest', (stored, expected) => {
  // Because `mappings` is kept whole, a stored { z: 3 } does not get x and y back.
  expect(completeFrom(defaults, stored, ['mappings'])).toEqual(expected);
});

test('a stored list keeps what is of its kind, with all fields', () => {
  const categories = { categories: [{ name: '고객', words: ['고객'] }], words: ['고객'] };
  const stored = { categories: [null, 'x', { name: '주문' }], words: [3, '주문'] };
  expect(completeFrom(categories, stored)).toEqual({
    categories: [{ name: '주문', words: [] }],
    words: ['주문'],
  });
});

test('a change leaves everything beside its path the same object', () => {
  const changed = setAt(defaults, 'result.score', 5);
  expect(changed).toEqual({ ...defaults, result: { score: 5, all: false } });
  // `toBe` compares identity: an equal copy of the list would fail here.
  expect(changed.list).toBe(defaults.list);
  expect(defaults.result.score).toBe(70);
});
