/*
 * Plays steps on a list of one row and checks that the row ends up in the one expected list of
 * `changesIn`, or in none, and that nothing is pending after `savedRows`.
 */
import { expect, test } from 'vitest';
import { changeRow, changesIn, isPending, type Pending, savedRows, turnDeleted } from './pendingRows';

type Row = Pending & { name: string; status: string };
type Step = 'change' | 'delete';

const STEPS: Record<Step, (rows: Row[], row: Row) => Row[]> = {
  change: (rows, row) => changeRow(rows, row, { status: '003' }),
  delete: turnDeleted,
};

test.each<{ isNew?: boolean; steps: Step[]; sent: string | undefined }>([
  { steps: [], sent: undefined },
  { steps: ['change'], sent: 'updated' },
  { steps: ['delete'], sent: 'deleted' },
  { steps: ['delete', 'delete'], sent: undefined },
  { steps: ['change', 'delete'], sent: 'deleted' },
  { steps: ['change', 'delete', 'delete'], sent: 'updated' },
  { isNew: true, steps: [], sent: 'created' },
  { isNew: true, steps: ['change'], sent: 'created' },
  { isNew: true, steps: ['change', 'delete'], sent: undefined },
])('a row (new: $isNew) after $steps is sent once, as $sent', ({ isNew, steps, sent }) => {
  let rows: Row[] = [{ name: '과제', status: '001', isNew }];
  // `rows[0]` is read anew for each step: the helpers find a row by identity, and a change or a
  // mark puts a copy in its place.
  for (const step of steps) rows = STEPS[step](rows, rows[0]);
  // Names the lists that aren't empty: a row sent twice would give two names here.
  const used = Object.entries(changesIn(rows)).flatMap(([list, members]) => (members.length ? list : []));
  expect(used).toEqual(sent ? [sent] : []);
  expect(rows.some(isPending)).toBe(!!sent);
  expect(savedRows(rows).some(isPending)).toBe(false);
});
