import type { Point, Size } from '@/model/records/nodes';
import { type Area, doTouch } from './area';

const GAP = 60;
/** So near may a new box come to those that are there. */
const MARGIN = 20;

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

/** The fields of a chessboard `ring` steps from its middle: nearest first, and rather on the right or below. */
function fieldsAt(ring: number): Point[] {
  const fields: Point[] = [];
  for (let x = -ring; x <= ring; x++) {
    for (let y = -ring; y <= ring; y++)
      if (Math.max(Math.abs(x), Math.abs(y)) === ring) fields.push({ x, y });
  }
  const cost = ({ x, y }: Point) => Math.hypot(x, y) - (x * 2 + y) / 1000;
  return fields.sort((a, b) => cost(a) - cost(b));
}

/**
 * Places for new boxes side by side, in the middle of `view`, or in the next free field around it. Boxes that
 * come one after the other stand in rows by that.
 */
export function freePlaces(sizes: Size[], view: Area, taken: Area[]): Point[] {
  if (sizes.length === 0) return [];
  const { places, width, height } = inRows(sizes);
  const left = (view.left + view.right - width) / 2;
  const top = (view.top + view.bottom - height) / 2;
  for (let ring = 0; ; ring++) {
    for (const field of fieldsAt(ring)) {
      const x = Math.round(left + field.x * (width + GAP));
      const y = Math.round(top + field.y * (height + GAP));
      if (!findInTheWay({ x, y }, { width, height }, taken)) {
        return places.map((place) => ({ x: x + place.x, y: y + place.y }));
      }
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
