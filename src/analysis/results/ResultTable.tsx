import { useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, type ReactNode, useMemo, useRef } from 'react';
import { Table } from '@/ui/kit';
import { ResultRow } from './ResultRow';
import { type Sorting, sortByValue, turnedSorting } from './sortByValue';
import './results.css';

export interface ResultColumn<Row> {
  /** What the sorting calls the column. */
  key: string;
  header: ReactNode;
  cell: (row: Row) => ReactNode;
  /** A share of the table, 1 if missing, or a fixed width such as "0 0 3rem". */
  width?: number | string;
  /** What the rows are sorted by. Without it the header can't be pressed. */
  value?: (row: Row) => string | number;
}

export interface ResultTableProps<Row> {
  /** Tells what the rows are to whoever can't see them. */
  label: string;
  rows: Row[];
  columns: ResultColumn<Row>[];
  rowKey: (row: Row) => string;
  rowHeight?: number;
  emptyText?: string;
  /** Without it the rows stand as given. */
  sorting?: Sorting;
  onSort?: (sorting: Sorting) => void;
  /** The row whose details stand beside the table. The arrow keys lead from one to the next. */
  shownKey?: string;
  onShow?: (row: Row) => void;
  /** What a press on a row does when no details stand beside the table. */
  onPress?: (row: Row) => void;
  isMarked?: (row: Row) => boolean;
  /** Shown at the edge of the row. */
  toneOf?: (row: Row) => 'good' | 'bad' | undefined;
  /** Draws a row that has no columns, such as the heading of a group. */
  wideRow?: (row: Row) => ReactNode;
}

const HEADER_HEIGHT = 36;
const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };
const SORT_STATES = { asc: 'ascending', desc: 'descending' } as const;

/** The results of an analysis in rows, however many: only those in view are drawn. */
export function ResultTable<Row>({
  label,
  rows,
  columns,
  rowKey,
  rowHeight = 36,
  emptyText = '결과가 없습니다.',
  sorting,
  onSort,
  shownKey,
  onShow,
  onPress = onShow,
  ...looks
}: ResultTableProps<Row>) {
  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what a column sorts by depends on the row alone
  const sorted = useMemo(
    () => sortByValue(rows, columns.find(({ key }) => key === sorting?.key)?.value, sorting?.order),
    [rows, sorting],
  );
  const list = useVirtualizer({
    count: sorted.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    scrollMargin: HEADER_HEIGHT,
    scrollPaddingStart: HEADER_HEIGHT,
    overscan: 8,
  });

  const steer = (event: KeyboardEvent) => {
    const step = STEPS[event.key];
    if (!onShow || !step || event.target !== scroller.current) return;
    event.preventDefault();
    const next = sorted.findIndex((row) => rowKey(row) === shownKey) + step;
    if (!sorted[next]) return;
    onShow(sorted[next]);
    list.scrollToIndex(next);
  };

  return (
    <div
      ref={scroller}
      role="group"
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls takes the keyboard
      tabIndex={0}
      className="result-table"
      onKeyDown={steer}
    >
      <Table asElement="div" compact overflow={false} aria-rowcount={sorted.length + 1}>
        <Table.THead>
          <Table.Tr style={{ height: HEADER_HEIGHT }}>
            {columns.map(({ key, header, value, width = 1 }) => {
              const order = sorting?.key === key ? sorting.order : undefined;
              return (
                <Table.Th key={key} style={{ flex: width }} aria-sort={order && SORT_STATES[order]}>
                  {value && onSort ? (
                    <button type="button" onClick={() => onSort(turnedSorting(sorting, key))}>
                      {header} {order && <span aria-hidden>{order === 'asc' ? '↑' : '↓'}</span>}
                    </button>
                  ) : (
                    header
                  )}
                </Table.Th>
              );
            })}
          </Table.Tr>
        </Table.THead>
        <Table.TBody style={{ height: list.getTotalSize() }}>
          {list.getVirtualItems().map(({ index, start }) => {
            const row = sorted[index];
            const key = rowKey(row);
            return (
              <ResultRow
                key={key}
                {...looks}
                row={row}
                index={index}
                top={start - HEADER_HEIGHT}
                isShown={onShow && key === shownKey}
                columns={columns}
                rowHeight={rowHeight}
                onPress={onPress}
              />
            );
          })}
        </Table.TBody>
      </Table>
      {sorted.length === 0 && <p className="result-empty">{emptyText}</p>}
    </div>
  );
}
