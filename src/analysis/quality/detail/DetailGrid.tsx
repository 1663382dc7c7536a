import { ArrowDown, ArrowUp, ArrowUpDown, EyeOff, Pin, PinOff } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { classNames } from '@/ui/kit';
import type { DetailRow } from './runDetailQuery';
import { type DetailSorting, sortDetailRows } from './sortDetailRows';
import { placesWithin, useScrolledView } from './useScrolledView';

const NUMBER_WIDTH = 50;
const COLUMN_WIDTH = 150;
const ROW_HEIGHT = 32;
/** How many letters of a cell are shown, and how many when the mouse rests on it: a text may be as long as a file. */
const MOST_SHOWN = 100;
const MOST_TOLD = 2000;

/** How the rows are looked at: the sorting, and which columns and rows are pinned, by their places in the file. */
export interface DetailView {
  pinnedColumns: number[];
  pinnedRows: number[];
  sorting?: DetailSorting;
}

interface Props {
  /** A function, or the development build would search half a million rows for what changed in them. */
  listRows: () => DetailRow[];
  headerRow: string[];
  /** The columns on show. */
  columns: number[];
  view: DetailView;
  onView: (change: Partial<DetailView>) => void;
  /** Left out where no column can be hidden. */
  onHide?: (column: number) => void;
  emptyText: string;
}

const turned = (list: number[], member: number): number[] =>
  list.includes(member) ? list.filter((other) => other !== member) : [...list, member];

function nextSorting(sorting: DetailSorting | undefined, column: number): DetailSorting | undefined {
  if (sorting?.column !== column) return { column, order: 'asc' };
  return sorting.order === 'asc' ? { column, order: 'desc' } : undefined;
}

const SORT_ICONS = { asc: ArrowUp, desc: ArrowDown, none: ArrowUpDown };

/** Rows of a file as they are: as many as there are, with columns that stay at the left and rows that stay on top. */
export function DetailGrid({ listRows, headerRow, columns, view, onView, onHide, emptyText }: Props) {
  const { pinnedColumns, pinnedRows, sorting } = view;
  const rows = listRows();
  const { scroller, view: seen } = useScrolledView();
  const pinned = useMemo(() => {
    if (pinnedRows.length === 0) return [];
    const wanted = new Set(pinnedRows);
    const byIndex = new Map(
      rows.filter(({ originalIndex }) => wanted.has(originalIndex)).map((row) => [row.originalIndex, row]),
    );
    return pinnedRows.flatMap((index) => byIndex.get(index) ?? []);
  }, [rows, pinnedRows]);
  const sorted = useMemo(() => sortDetailRows(rows, sorting), [rows, sorting]);
  const others = useMemo(() => {
    const away = new Set(pinnedRows);
    return away.size > 0 ? sorted.filter(({ originalIndex }) => !away.has(originalIndex)) : sorted;
  }, [sorted, pinnedRows]);
  const fixed = pinnedColumns.filter((column) => columns.includes(column));
  const loose = columns.filter((column) => !fixed.includes(column));

  const fixedWidth = NUMBER_WIDTH + fixed.length * COLUMN_WIDTH;
  const shownColumns = placesWithin(seen.left, seen.width - fixedWidth, COLUMN_WIDTH, loose.length, 1);
  const shownRows = placesWithin(seen.top, seen.height, ROW_HEIGHT, others.length, 10);
  const width = fixedWidth + loose.length * COLUMN_WIDTH;

  /** One line of cells: those that stay, a gap for those out of view, and those in view. */
  const line = (first: ReactNode, cell: (column: number) => ReactNode) => (
    <>
      <div className="detail-fixed detail-number" style={{ left: 0, width: NUMBER_WIDTH }}>
        {first}
      </div>
      {fixed.map((column, i) => (
        <div
          key={column}
          className="detail-fixed"
          style={{ left: NUMBER_WIDTH + i * COLUMN_WIDTH, width: COLUMN_WIDTH }}
        >
          {cell(column)}
        </div>
      ))}
      <div style={{ width: (shownColumns[0] ?? 0) * COLUMN_WIDTH }} />
      {shownColumns.map((index) => (
        <div key={loose[index]} style={{ width: COLUMN_WIDTH }}>
          {cell(loose[index])}
        </div>
      ))}
    </>
  );
  const rowCells = ({ originalIndex, row }: DetailRow, isPinned: boolean) =>
    line(
      <button
        type="button"
        title={isPinned ? '고정 해제 (클릭)' : '행 고정 (클릭)'}
        onClick={() => onView({ pinnedRows: turned(pinnedRows, originalIndex) })}
      >
        {isPinned && <Pin size={10} aria-hidden />}
        {originalIndex + 1}
      </button>,
      (column) =>
        row[column] ? (
          <span title={row[column].slice(0, MOST_TOLD)}>{row[column].slice(0, MOST_SHOWN)}</span>
        ) : (
          <span className="detail-null">(null)</span>
        ),
    );

  const heading = (column: number) => {
    const isPinned = fixed.includes(column);
    const order = sorting?.column === column ? sorting.order : 'none';
    const SortIcon = SORT_ICONS[order];
    const PinIcon = isPinned ? PinOff : Pin;
    return (
      <div className="detail-heading">
        <span title={headerRow[column]}>{headerRow[column]}</span>
        <button
          type="button"
          title="정렬"
          className={classNames(order !== 'none' && 'detail-on')}
          onClick={() => onView({ sorting: nextSorting(sorting, column) })}
        >
          <SortIcon size={13} />
        </button>
        <button
          type="button"
          title={isPinned ? '고정 해제' : '고정'}
          className={classNames(isPinned && 'detail-on')}
          onClick={() => onView({ pinnedColumns: turned(pinnedColumns, column) })}
        >
          <PinIcon size={13} />
        </button>
        {onHide && (
          <button type="button" title="제외" onClick={() => onHide(column)}>
            <EyeOff size={13} />
          </button>
        )}
      </div>
    );
  };

  if (rows.length === 0) {
    return (
      <div className="detail-grid">
        <p className="result-empty">{emptyText}</p>
      </div>
    );
  }
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls takes the keyboard
    <div ref={scroller} role="group" aria-label="조회결과" tabIndex={0} className="detail-grid">
      <div className="min-w-full" style={{ width }}>
        <div className="detail-head">
          <div className="detail-row">{line('#', heading)}</div>
          {pinned.map((row) => (
            <div key={row.originalIndex} className="detail-row detail-pinned">
              {rowCells(row, true)}
            </div>
          ))}
        </div>
        <div className="relative" style={{ height: others.length * ROW_HEIGHT }}>
          {shownRows.map((index) => (
            <div
              key={others[index].originalIndex}
              className="detail-row absolute"
              style={{ top: index * ROW_HEIGHT }}
            >
              {rowCells(others[index], false)}
            </div>
          ))}
        </div>
      </div>
      {others.length === 0 && <p className="result-empty">모든 행이 고정되었습니다</p>}
    </div>
  );
}
