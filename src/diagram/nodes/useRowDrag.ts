/*
 * Lets a row be dragged to another place in a list laid out in columns, filled from top to bottom.
 * `useRowDrag` turns the pointer's position into a target index and keeps it as state during the
 * drag; `shiftOf` turns that state into the offset of each row. The order itself changes only on
 * release.
 */
import { useStoreApi } from '@xyflow/react';
import { type RefObject, useCallback, useRef, useState } from 'react';
import { moveAttribute } from '@/editing/attributes';
import { ROW_HEIGHT } from '@/model/layout/boxSize';
import type { AttrItem } from '@/model/records/attributes';
import { followPointer } from '@/ui/kit';
import { focusAttribute } from './attributeFocus';

export const COLUMN_GAP = 8;

/**
 * `from` and `to` are indexes into the shown rows, counted on through the columns.
 */
interface RowDrag {
  id: string;
  from: number;
  to: number;
}

/** Reorders rows with the pointer, over all columns of the list. */
export function useRowDrag(
  entityId: string,
  list: RefObject<HTMLElement | null>,
  shown: AttrItem[],
  columnCount: number,
) {
  const api = useStoreApi();
  const [drag, setDrag] = useState<RowDrag>();
  // Lets `startDrag` read the current rows without being created anew whenever they change.
  const latest = useRef({ shown, columnCount });
  latest.current = { shown, columnCount };

  const startDrag = useCallback(
    (item: AttrItem) => {
      const rows = latest.current.shown;
      const from = rows.indexOf(item);
      const box = list.current?.getBoundingClientRect();
      if (from < 0 || !box) return;
      const columns = latest.current.columnCount;
      const perColumn = Math.ceil(rows.length / columns);
      const rowHeight = ROW_HEIGHT * api.getState().transform[2];
      let to = from;
      setDrag({ id: item.id, from, to });
      followPointer(
        ({ clientX, clientY }) => {
          const within = (value: number, end: number) => Math.min(Math.max(Math.floor(value), 0), end);
          // The grip stands right of its row.
          const column = within((clientX - box.left - 32) / (box.width / columns), columns - 1);
          const row = within((clientY - box.top) / rowHeight, perColumn - 1);
          // The last column may be shorter: with 7 rows in 2 columns, `perColumn` is 4, and column
          // 1, row 3 gives 7, which is cut to 6.
          to = Math.min(column * perColumn + row, rows.length - 1);
          setDrag({ id: item.id, from, to });
        },
        () => {
          setDrag(undefined);
          if (to === from) return;
          moveAttribute(entityId, item.id, rows[to].id);
          focusAttribute(entityId, item);
        },
      );
    },
    [api, entityId, list],
  );
  return { drag, startDrag };
}

/** How far a row makes way for the dragged one, or follows the pointer itself. */
export function shiftOf(
  index: number,
  { from, to }: RowDrag,
  rowsPerColumn: number,
  list: HTMLElement | null,
): string | undefined {
  // Dragging from 1 to 3 puts row 1 at 3 and moves rows 2 and 3 up by one.
  let place = index;
  if (index === from) place = to;
  else if (index > from && index <= to) place = index - 1;
  else if (index < from && index >= to) place = index + 1;
  if (place === index) return undefined;
  const row = list?.querySelector<HTMLElement>('.attr-row');
  // With 4 rows per column, going from index 4 to 3 means one column left and three rows down.
  const columns = Math.floor(place / rowsPerColumn) - Math.floor(index / rowsPerColumn);
  const x = columns * ((row?.offsetWidth ?? 0) + COLUMN_GAP);
  return `translate(${x}px, ${((place % rowsPerColumn) - (index % rowsPerColumn)) * ROW_HEIGHT}px)`;
}
