import { memo, type PointerEvent } from 'react';
import { classNames, Table } from '@/ui/kit';
import { type ColumnText, placeOfCell, type ResultColumn } from './columns';
import type { ResultTableProps } from './ResultTable';
import { TwoLines } from './TwoLines';

interface Props<Row>
  extends Pick<
    ResultTableProps<Row>,
    'columns' | 'rowHeight' | 'onPress' | 'isMarked' | 'classOf' | 'toneOf' | 'wideRow'
  > {
  row: Row;
  index: number;
  top: number;
  isShown: boolean | undefined;
}

/** Presses on these are meant for them, not for their row. */
const CONTROLS = 'button, a, input, label, select, textarea';

/** Tells what has no room in its cell to whoever points at it. */
function tellWhole({ target, currentTarget: cell }: PointerEvent<HTMLElement>) {
  const isCut = [cell, target as Element].some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth);
  cell.title = isCut ? cell.textContent : '';
}

const drawText = (text: ColumnText) =>
  typeof text === 'string' ? text || '-' : <TwoLines top={text[0]} bottom={text[1]} />;

function Cells<Row>({ row, columns }: { row: Row; columns: ResultColumn<Row>[] }) {
  return columns.map((column) => {
    const { key, text, cell } = column;
    return (
      <Table.Td key={key} {...placeOfCell(column)} onPointerMove={tellWhole}>
        {cell ? cell(row) : text && drawText(text(row))}
      </Table.Td>
    );
  });
}

function Row<Row>({ row, index, top, isShown, columns, rowHeight, onPress, ...looks }: Props<Row>) {
  const wide = looks.wideRow?.(row);
  const tone = looks.toneOf?.(row);
  return (
    <Table.Tr
      aria-rowindex={index + 2}
      aria-selected={isShown}
      className={classNames(
        !!wide && 'result-wide-row',
        looks.isMarked?.(row) && 'result-row-marked',
        looks.classOf?.(row),
        tone && `result-row-${tone}`,
        onPress && 'cursor-pointer',
      )}
      style={{ height: rowHeight, top }}
      onClick={({ target }) => {
        if (!(target as Element).closest(CONTROLS)) onPress?.(row);
      }}
    >
      {wide || <Cells row={row} columns={columns} />}
    </Table.Tr>
  );
}

/** One row of a result. While the table scrolls, rows that stay in view are not drawn again. */
export const ResultRow = memo(Row) as typeof Row;
