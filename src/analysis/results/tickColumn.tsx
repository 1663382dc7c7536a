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
  /** The rows on show. */
  rows: Row[];
  rowKey: (row: Row) => string;
  nameOf: (row: Row) => string;
}

/** A box for each row, and one above: it chooses exactly the rows on show, or none. */
export function tickColumn<Row>({ rows, rowKey, nameOf, ticked, onTick, canTick }: Options<Row>) {
  const keys = (canTick ? rows.filter(canTick) : rows).map(rowKey);
  const isAllTicked = keys.length > 0 && keys.every((key) => ticked.has(key));
  return {
    key: 'tick',
    header: (
      <Checkbox
        aria-label="전체 선택"
        disabled={keys.length === 0}
        checked={isAllTicked}
        indeterminate={!isAllTicked && ticked.size > 0}
        onChange={() => onTick(new Set(isAllTicked ? [] : keys))}
      />
    ),
    width: '0 0 3rem',
    cell: (row) =>
      (!canTick || canTick(row)) && (
        <Checkbox
          aria-label={`${nameOf(row)} 선택`.trim()}
          checked={ticked.has(rowKey(row))}
          onChange={() => onTick(turnId(ticked, rowKey(row)))}
        />
      ),
  } satisfies ResultColumn<Row>;
}
