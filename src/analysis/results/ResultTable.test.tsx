/*
 * Runs the table of results in a real browser, since what is drawn depends on layout, scrolling
 * and focus. A small wrapper holds the sorting and the shown row, which the table only reports,
 * and so closes the loop from a click to the next drawing.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInStore } from '../../../test/renderInStore';
import { type ResultColumn, ResultTable } from './ResultTable';
import type { Sorting } from './sortByValue';

interface Row {
  name: string;
  score: number;
}

/**
 * Scores repeat 0, 1, 2, so descending order begins with 항목2, 항목5, 항목8, if equal scores keep their
 * order.
 */
const rows: Row[] = Array.from({ length: 20_000 }, (_, i) => ({ name: `항목${i}`, score: i % 3 }));
/**
 * The first column has no `value`, so its header is no button.
 */
const columns: ResultColumn<Row>[] = [
  { key: 'tick', header: '', cell: () => <input type="checkbox" aria-label="선택" /> },
  { key: 'name', header: '이름', cell: ({ name }) => name, value: ({ name }) => name },
  { key: 'score', header: '점수', cell: ({ score }) => score, value: ({ score }) => score },
];

/**
 * The fixed height limits the view: about seven rows of 36 pixels fit below the header, and some
 * more are drawn beyond the edge.
 */
function Results() {
  const [sorting, setSorting] = useState<Sorting>();
  const [shown, setShown] = useState<Row>();
  return (
    <div style={{ height: 300, display: 'flex' }}>
      <ResultTable
        label="결과"
        rows={rows}
        columns={columns}
        rowKey={({ name }) => name}
        sorting={sorting}
        onSort={setSorting}
        shownKey={shown?.name}
        onShow={setShown}
      />
      <output>{shown?.name}</output>
    </div>
  );
}

test('of many rows only those in view are drawn; they sort, and the keyboard leads through them', async () => {
  await renderInStore(<Results />);
  // The header is row 0. This locator is looked up anew each time, so after sorting it means
  // another row.
  const first = page.getByRole('row').nth(1);
  await expect.element(first).toHaveTextContent('항목0');
  expect(page.getByRole('row').length).toBeLessThan(40);

  const score = page.getByRole('button', { name: '점수' });
  // The first press sorts ascending, the second descending.
  await score.click();
  await score.click();
  await expect
    .element(page.getByRole('columnheader', { name: '점수' }))
    .toHaveAttribute('aria-sort', 'descending');
  await expect.element(first).toHaveTextContent('항목2');

  // Ticking a box must not also open the details of its row.
  await first.getByRole('checkbox').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('');
  await first.click();
  // Arrow keys count only while the scrolling box itself has the focus. They follow the sorted
  // order, so 항목5 comes after 항목2.
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('status')).toHaveTextContent('항목5');
});

test('what has no room in its cell is told to whoever points at it', async () => {
  const names = ['개인정보수집이용동의이력고객관리상세내역'.repeat(9), '고객'];
  await renderInStore(
    <ResultTable
      label="결과"
      rows={names}
      columns={[{ key: 'name', header: '이름', cell: (name) => name, width: '0 0 10rem' }]}
      rowKey={(name) => name}
    />,
  );
  // The first name has 180 letters in a column of 10rem and is cut; the second fits, so its title
  // stays empty.
  for (const [i, told] of [names[0], ''].entries()) {
    const cell = page.getByRole('cell').nth(i);
    await cell.hover();
    await expect.element(cell).toHaveAttribute('title', told);
  }
});
