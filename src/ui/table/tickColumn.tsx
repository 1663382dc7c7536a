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
  /** The ticks say something of each row, and aren't only for what is done next: hidden rows keep theirs. */
  isLasting?: boolean;
}

interface Options<Row> extends Ticks<Row> {
  rowKey: (row: Row) => string;
  nameOf: (row: Row) => string;
  /** What the rows are chosen for, where a table has several such columns. */
  title?: string;
}

interface AllProps<Row> extends Omit<Options<Row>, 'nameOf'> {
  rows: Row[];
}

function All<Row>({ rows, rowKey, ticked, onTick, canTick, isLasting, title }: AllProps<Row>) {
  const keys = (canTick ? rows.filter(canTick) : rows).map(rowKey);
  const isAllTicked = keys.length > 0 && keys.every((key) => ticked.has(key));
  const turnAll = () => {
    const onShow = new Set(keys);
    const others = isLasting ? [...ticked].filter((key) => !onShow.has(key)) : [];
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

/** Drawn again only for other rows or ticks: there may be thousands to look through. */
const TickAll = memo(All) as typeof All;

/** A box for each row, and one above for all that are on show. */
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
