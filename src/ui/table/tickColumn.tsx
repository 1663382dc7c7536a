import { memo } from 'react';
import { Checkbox } from '@/ui/kit';
import type { ResultColumn } from './columns';
import { turnId } from './turnId';

/** The choice of some rows, by their keys. */
export interface Ticks<Row> {
  ticked: ReadonlySet<string>;
  onTick: (ticked: ReadonlySet<string>) => void;
  /** Rows without a box are never chosen. */
  canTick?: (row: Row) => boolean;
}

interface Options<Row> extends Ticks<Row> {
  rowKey: (row: Row) => string;
  nameOf: (row: Row) => string;
  /** What the rows are chosen for, where a table has several such columns. */
  title?: string;
}

interface AllProps<Row> extends Pick<Options<Row>, 'ticked' | 'onTick' | 'canTick' | 'rowKey' | 'title'> {
  rows: Row[];
}

function All<Row>({ rows, rowKey, ticked, onTick, canTick, title }: AllProps<Row>) {
  const keys = (canTick ? rows.filter(canTick) : rows).map(rowKey);
  const isAllTicked = keys.length > 0 && keys.every((key) => ticked.has(key));
  const turnAll = () => {
    // A choice is what the user sees chosen; any other tick of a hidden row stays as it is.
    const onShow = new Set(keys);
    const others = title ? [...ticked].filter((key) => !onShow.has(key)) : [];
    onTick(new Set(isAllTicked ? others : [...others, ...keys]));
  };
  return (
    <Checkbox
      aria-label={title ? `${title} 전체 선택` : '전체 선택'}
      disabled={keys.length === 0}
      checked={isAllTicked}
      indeterminate={!isAllTicked && ticked.size > 0}
      onChange={turnAll}
    >
      {title}
    </Checkbox>
  );
}

/** There may be thousands of rows to look through. */
const TickAll = memo(All) as typeof All;

/** A box for each row, and one above: it chooses exactly the rows on show, or none. */
export function tickColumn<Row>({ nameOf, title, ...ticks }: Options<Row>): ResultColumn<Row> {
  const { rowKey, ticked, onTick, canTick } = ticks;
  return {
    key: title ?? 'tick',
    header: (rows) => <TickAll {...ticks} rows={rows} title={title} />,
    width: title ? '0 0 6.5rem' : '0 0 3rem',
    cell: (row) =>
      (!canTick || canTick(row)) && (
        <Checkbox
          aria-label={`${nameOf(row)} ${title ?? '선택'}`.trim()}
          checked={ticked.has(rowKey(row))}
          onChange={() => onTick(turnId(ticked, rowKey(row)))}
        />
      ),
  };
}
