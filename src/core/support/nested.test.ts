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
  expect(completeFrom(defaults, stored, ['mappings'])).toEqual(expected);
});

test('a change leaves everything beside its path the same object', () => {
  const changed = setAt(defaults, 'result.score', 5);
  expect(changed).toEqual({ ...defaults, result: { score: 5, all: false } });
  expect(changed.list).toBe(defaults.list);
  expect(defaults.result.score).toBe(70);
});
