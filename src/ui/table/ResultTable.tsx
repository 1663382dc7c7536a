import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, type ReactNode, useMemo, useRef } from 'react';
import { Table } from '@/ui/kit';
import { isSortable, placeOfCell, type ResultColumn, sortValueOf } from './columns';
import { ResultRow } from './ResultRow';
import { type Ticks, tickColumn } from './tickColumn';
import { type Sorting, turnedSorting } from './useSorted';
import './resultTable.css';

export interface ResultTableProps<Row> {
  /** Tells what the rows are to whoever can't see them. */
  label: string;
  rows: Row[];
  columns: ResultColumn<Row>[];
  rowKey: (row: Row) => string;
  rowHeight?: number;
  emptyText?: string;
  /** Lets the user choose rows. */
  ticks?: Ticks<Row>;
  /** How the rows given here are sorted. */
  sorting?: Sorting;
  onSort?: (sorting: Sorting) => void;
  /** The row whose details stand beside the table. The arrow keys lead from one to the next. */
  shownKey?: string;
  onShow?: (row: Row) => void;
  /** What a press on a row does when no details stand beside the table. */
  onPress?: (row: Row) => void;
  isMarked?: (row: Row) => boolean;
  /** Classes for a row that looks different. */
  classOf?: (row: Row) => string | false | undefined;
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
  columns: ownColumns,
  rowKey,
  rowHeight = 36,
  emptyText = '결과가 없습니다.',
  ticks,
  sorting,
  onSort,
  shownKey,
  onShow,
  onPress = onShow,
  ...looks
}: ResultTableProps<Row>) {
  const scroller = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key of a row depends on the row alone
  const columns = useMemo(() => {
    if (!ticks) return ownColumns;
    const named = ownColumns.find(({ text }) => text);
    const nameOf = (row: Row) => String((named && sortValueOf(named)?.(row)) ?? '');
    return [tickColumn({ ...ticks, rowKey, nameOf }), ...ownColumns];
  }, [ownColumns, ticks]);
  /** The row that has the keyboard stays on the page, or what is being typed there would be gone. */
  const drawnRows = (range: Range) => {
    const inUse = scroller.current?.querySelector('.tbody > .tr:focus-within')?.getAttribute('aria-rowindex');
    const drawn = defaultRangeExtractor(range);
    const index = Number(inUse) - 2;
    if (!inUse || drawn.includes(index) || index >= range.count) return drawn;
    return [...drawn, index].sort((a, b) => a - b);
  };
  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    scrollMargin: HEADER_HEIGHT,
    scrollPaddingStart: HEADER_HEIGHT,
    overscan: 8,
    rangeExtractor: drawnRows,
  });

  const steer = (event: KeyboardEvent) => {
    const step = STEPS[event.key];
    if (!onShow || !step || event.target !== scroller.current) return;
    event.preventDefault();
    const next = rows.findIndex((row) => rowKey(row) === shownKey) + step;
    if (!rows[next]) return;
    onShow(rows[next]);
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
      <Table asElement="div" compact overflow={false} aria-rowcount={rows.length + 1}>
        <Table.THead>
          <Table.Tr style={{ height: HEADER_HEIGHT }}>
            {columns.map((column) => {
              const { key } = column;
              const header = typeof column.header === 'function' ? column.header(rows) : column.header;
              const order = sorting?.key === key ? sorting.order : undefined;
              return (
                <Table.Th key={key} {...placeOfCell(column)} aria-sort={order && SORT_STATES[order]}>
                  {onSort && isSortable(column) ? (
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
            const row = rows[index];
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
      {rows.length === 0 && <p className="result-empty">{emptyText}</p>}
    </div>
  );
}
