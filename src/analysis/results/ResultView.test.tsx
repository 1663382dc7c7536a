/*
 * Works a result of 20,000 rows in a browser as a user would, by sorting, ticking, searching,
 * scrolling and editing. `Results` holds the state that the view leaves to its owner: the rows,
 * the ticks and the row last shown. It prints the last two, so the tests can read them off the
 * page. The last test draws a bare `ResultTable` to look at its cells.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { renderInStore } from '../../../test/renderInStore';
import { ResultView } from './ResultView';
import { useRowEditor } from './useRowEditor';

interface Row {
  id: string;
  name: string;
  score: number;
}

/**
 * An edit makes a new array and leaves this one as it is, so no test sees the changes of another.
 * The counts below follow from `i % 3`: 6,667 rows score 1, from 항목1 to 항목19999.
 */
const manyRows: Row[] = Array.from({ length: 20_000 }, (_, i) => ({
  id: `${i}`,
  name: `항목${i}`,
  score: i % 3,
}));
const COLUMNS: ResultColumn<Row>[] = [
  { key: 'id', header: '번호', text: ({ id }) => id },
  { key: 'score', header: '점수', cell: ({ score }) => score, value: ({ score }) => score },
];
const rowKey = ({ id }: Row) => id;

function Results() {
  const [rows, setRows] = useState(manyRows);
  const [shown, setShown] = useState<Row>();
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set());
  const editor = useRowEditor({
    rows,
    rowKey,
    fields: ['name'],
    onSave: (row, texts) => setRows(rows.map((other) => (other === row ? { ...row, ...texts } : other))),
  });
  return (
    <div style={{ height: 340, display: 'flex', flexDirection: 'column' }}>
      <ResultView
        label="결과"
        rows={rows}
        columns={[editor.column('name', '이름'), ...COLUMNS]}
        rowKey={rowKey}
        filters={{ '1점': ({ score }) => score === 1 }}
        ticks={{ ticked, onTick: setTicked, canTick: ({ name }) => name !== '항목1' }}
        shownKey={shown?.id}
        onShow={setShown}
        actions={(rowsOnShow) => <p>{rowsOnShow.length}개 표시</p>}
      />
      <output>{shown?.name}</output>
      <p>선택: {ticked.size}</p>
    </div>
  );
}

/**
 * Row 0 is the header. The locator is looked up anew at each use, so it gives whichever row is on
 * top after sorting or scrolling.
 */
const first = page.getByRole('row').nth(1);

test('of many rows only those in view are drawn; they sort, and the keyboard leads through them', async () => {
  await renderInStore(<Results />);
  await expect.element(first).toHaveTextContent('항목0');
  expect(page.getByRole('row').length).toBeLessThan(40);

  const score = page.getByRole('button', { name: '점수' });
  // The first press sorts ascending, the second descending. Equal scores keep their order, so 항목2
  // leads and 항목5 is next, where the arrow key goes below.
  await score.click();
  await score.click();
  await expect
    .element(page.getByRole('columnheader', { name: '점수' }))
    .toHaveAttribute('aria-sort', 'descending');
  await expect.element(first).toHaveTextContent('항목2');

  await first.getByRole('checkbox').click();
  // Ticking a row must not show it too: the status is the `output` element with the shown name.
  await expect.element(page.getByRole('status')).toHaveTextContent('');
  await first.getByText('항목2').click();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('status')).toHaveTextContent('항목5');
});

test('the box above chooses the rows on show, and no others', async () => {
  await renderInStore(<Results />);
  const all = page.getByRole('checkbox', { name: '전체 선택' });
  await all.click();
  // 항목1 has no box, so 20,000 rows give 19,999 ticks.
  await expect.element(page.getByText('선택: 19999')).toBeVisible();
  await page.getByRole('radio', { name: '1점 (6,667)' }).click();
  await page.getByRole('textbox', { name: '검색' }).fill('항목1999');
  // Names with 1999 in them that score 1 are those of 1999, 19990, 19993, 19996 and 19999.
  await expect.element(page.getByText('5개 표시')).toBeVisible();
  await page.getByRole('checkbox', { name: '항목1999 선택' }).click();
  await expect.element(all).not.toBeChecked();
  // The box replaces the whole choice by the rows on show, so 19,998 ticks become 5. With all 5
  // ticked, the next press clears them.
  await all.click();
  await expect.element(page.getByText('선택: 5')).toBeVisible();
  await all.click();
  await expect.element(page.getByText('선택: 0')).toBeVisible();
});

test('what is typed in a row outlives scrolling, and is saved by going elsewhere', async () => {
  await renderInStore(<Results />);
  await first.getByRole('button', { name: '편집' }).click();
  await page.getByRole('textbox', { name: '이름' }).fill('하나');
  const table = page.getByRole('group', { name: '결과' });
  table.element().scrollTo(0, 100_000);
  // Once this row is drawn, the table has scrolled far from the edited one, whose field must still
  // be there.
  await expect.element(page.getByText('항목2790', { exact: true })).toBeInTheDocument();
  await expect.element(page.getByRole('textbox', { name: '이름' })).toHaveValue('하나');
  // The press takes the focus out of the row, which saves it. Sorted by 번호, id 0 still comes
  // first.
  await page.getByRole('button', { name: '번호' }).click();
  await expect.element(page.getByRole('textbox', { name: '이름' })).not.toBeInTheDocument();
  table.element().scrollTo(0, 0);
  await expect.element(first).toHaveTextContent('하나');
  await page.getByRole('textbox', { name: '검색' }).fill('하나');
  await expect.element(page.getByText('1개 표시')).toBeVisible();
});

test('what has no room in its cell is told to whoever points at it', async () => {
  const names = ['개인정보수집이용동의이력고객관리상세내역'.repeat(9), '고객'];
  await renderInStore(
    <ResultTable
      label="결과"
      rows={names}
      columns={[{ key: 'name', header: '이름', text: (name) => name, width: '0 0 10rem' }]}
      rowKey={(name) => name}
    />,
  );
  // A name that is cut off gets its full text as title, one that fits an empty title.
  for (const [i, told] of [names[0], ''].entries()) {
    const cell = page.getByRole('cell').nth(i);
    await cell.hover();
    await expect.element(cell).toHaveAttribute('title', told);
  }
});
