import type { Point, Size } from '@/model/records/nodes';
import { type Area, doTouch } from './area';

const GAP = 60;
/** So near may a new box come to those that are there. */
const MARGIN = 20;
const FIRST_STEP = 40;
const DIRECTIONS = 16;

/** Places for new boxes in rows around (0, 0), and the area they take together. */
function inRows(sizes: Size[]): { places: Point[]; width: number; height: number } {
  const columns = Math.min(sizes.length, Math.max(3, Math.ceil(Math.sqrt(sizes.length))));
  const step = Math.max(...sizes.map((size) => size.width)) + GAP;
  const places: Point[] = [];
  let y = 0;
  for (let first = 0; first < sizes.length; first += columns) {
    const row = sizes.slice(first, first + columns);
    places.push(...row.map((_, i) => ({ x: i * step, y })));
    y += Math.max(...row.map((size) => size.height)) + GAP;
  }
  return { places, width: columns * step - GAP, height: y - GAP };
}

/** A box that leaves too little room for one of the given size. */
const findInTheWay = ({ x, y }: Point, { width, height }: Size, taken: Area[]): Area | undefined => {
  const ground = {
    left: x - MARGIN,
    top: y - MARGIN,
    right: x + width + MARGIN,
    bottom: y + height + MARGIN,
  };
  return taken.find((box) => doTouch(ground, box));
};

/**
 * Places for new boxes side by side, in the middle of `view`, or as near to it as there is free ground between
 * the boxes that stand there.
 */
export function freePlaces(sizes: Size[], view: Area, taken: Area[]): Point[] {
  if (sizes.length === 0) return [];
  const { places, width, height } = inRows(sizes);
  const left = (view.left + view.right - width) / 2;
  const top = (view.top + view.bottom - height) / 2;
  const isFree = (x: number, y: number) => !findInTheWay({ x, y }, { width, height }, taken);
  const at = (x: number, y: number) =>
    places.map((place) => ({ x: Math.round(x + place.x), y: Math.round(y + place.y) }));
  if (isFree(left, top)) return at(left, top);
  // Further off the steps grow: a crowded diagram must not keep the user waiting.
  for (let reach = FIRST_STEP; ; reach += FIRST_STEP + reach / 8) {
    for (let i = 0; i < DIRECTIONS; i++) {
      const angle = (2 * Math.PI * i) / DIRECTIONS;
      const x = left + reach * Math.cos(angle);
      const y = top + reach * Math.sin(angle);
      if (isFree(x, y)) return at(x, y);
    }
  }
}

/** The first free place for a box straight below `from`, or that place itself. */
export function freePlaceBelow(size: Size, from: Point, taken: Area[]): Point {
  const place = { ...from };
  for (;;) {
    const other = findInTheWay(place, size, taken);
    if (!other) return place;
    place.y = other.bottom + GAP;
  }
}
