/*
 * Checks that the numbers between a pager's ends leave out the first and last page, and that the
 * run of five shifts inward: page 20 of 20 gives 15 to 19.
 */
import { expect, test } from 'vitest';
import { pagesAround } from './pagesAround';

test.each([
  { current: 1, count: 0, expected: [] },
  { current: 1, count: 2, expected: [] },
  { current: 2, count: 4, expected: [2, 3] },
  { current: 1, count: 20, expected: [2, 3, 4, 5, 6] },
  { current: 10, count: 20, expected: [8, 9, 10, 11, 12] },
  { current: 20, count: 20, expected: [15, 16, 17, 18, 19] },
])('pages between the ends, on page $current of $count', ({ current, count, expected }) => {
  expect(pagesAround(current, count)).toEqual(expected);
});
