/*
 * Follows a header through its three presses and checks the row order that each resulting state
 * gives.
 */
import { expect, test } from 'vitest';
import { nextSorting, sortRows } from './sortRows';

test('rows sort by number and by Korean text, three presses giving back their first order', () => {
  const rows = [
    { name: '주문10', count: 9 },
    { name: '고객', count: 10 },
    { name: '주문2', count: 2 },
  ];
  const names = (sorting: ReturnType<typeof nextSorting>) => sortRows(rows, sorting).map(({ name }) => name);

  // The sorting so far belongs to another column, so its 'desc' does not carry over and 'name'
  // starts ascending.
  const up = nextSorting({ key: 'count', order: 'desc' }, 'name');
  expect(names(up)).toEqual(['고객', '주문2', '주문10']);
  const down = nextSorting(up, 'name');
  expect(names(down)).toEqual(['주문10', '주문2', '고객']);
  // The third press yields undefined, which returns the rows as given.
  expect(names(nextSorting(down, 'name'))).toEqual(['주문10', '고객', '주문2']);
  expect(names({ key: 'count', order: 'asc' })).toEqual(['주문2', '주문10', '고객']);
});
