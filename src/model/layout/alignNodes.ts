import type { Point, Size } from '@/model/records/nodes';

export interface PlacedBox extends Point, Size {
  id: string;
}

export type Alignment =
  | 'left'
  | 'center-horizontal'
  | 'right'
  | 'top'
  | 'center-vertical'
  | 'bottom'
  | 'distribute-horizontal'
  | 'distribute-vertical';

type Places = Map<string, Point>;

const mean = (values: number[]): number => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Spreads the left or top edges of the boxes evenly; the first and the last box stay where they are. */
function spread(boxes: PlacedBox[], axis: 'x' | 'y'): Places {
  const ordered = boxes.toSorted((a, b) => a[axis] - b[axis]);
  const first = ordered[0][axis];
  const step = (ordered[ordered.length - 1][axis] - first) / (ordered.length - 1);
  return new Map(ordered.map((box, i) => [box.id, { x: box.x, y: box.y, [axis]: first + step * i }]));
}

/** New places for two or more boxes; one box has nothing to line up with. */
export function alignNodes(boxes: PlacedBox[], kind: Alignment): Places {
  if (boxes.length < 2) return new Map();
  if (kind === 'distribute-horizontal') return spread(boxes, 'x');
  if (kind === 'distribute-vertical') return spread(boxes, 'y');

  const left = Math.min(...boxes.map((box) => box.x));
  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const top = Math.min(...boxes.map((box) => box.y));
  const bottom = Math.max(...boxes.map((box) => box.y + box.height));
  const middleX = mean(boxes.map((box) => box.x + box.width / 2));
  const middleY = mean(boxes.map((box) => box.y + box.height / 2));
  const place = ({ x, y, width, height }: PlacedBox): Point => {
    switch (kind) {
      case 'left':
        return { x: left, y };
      case 'right':
        return { x: right - width, y };
      case 'center-horizontal':
        return { x: middleX - width / 2, y };
      case 'top':
        return { x, y: top };
      case 'bottom':
        return { x, y: bottom - height };
      case 'center-vertical':
        return { x, y: middleY - height / 2 };
    }
  };
  return new Map(boxes.map((box) => [box.id, place(box)]));
}

const GAP = 80;
const MIN_TOLERANCE = 20;

/**
 * Puts boxes into tidy rows as they roughly stand now. `before` are the boxes whose places make the rows,
 * `sizeOf` tells how big each is from now on.
 */
export function layOutInRows(before: PlacedBox[], sizeOf: (id: string) => Size): Places {
  const places: Places = new Map();
  if (before.length === 0) return places;
  const tolerance = Math.max(mean(before.map((box) => box.height)) / 2, MIN_TOLERANCE);
  const rows: PlacedBox[][] = [];
  for (const box of before.toSorted((a, b) => a.y - b.y)) {
    const row = rows.at(-1);
    if (row && box.y - row[0].y <= tolerance) row.push(box);
    else rows.push([box]);
  }
  const left = Math.min(...before.map((box) => box.x));
  let y = Math.min(...before.map((box) => box.y));
  for (const row of rows) {
    let x = left;
    for (const { id } of row.sort((a, b) => a.x - b.x)) {
      places.set(id, { x, y });
      x += sizeOf(id).width + GAP;
    }
    y += Math.max(...row.map(({ id }) => sizeOf(id).height)) + GAP;
  }
  return places;
}
