import type { Point, Size } from '@/model/records/nodes';
import { type Area, doTouch } from './area';

const GAP = 60;
/** The least distance between a new box and those that are there. */
const MARGIN = 20;
const NEAR_RINGS = 5;
/** How many steps a crowded view is divided into to find a gap. */
const FINE_STEPS = 24;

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

/** `place`, moved by no more than half a step so that it stands in row and column with the box next to it. */
function inLine({ x, y }: Point, { width, height }: Size, boxes: Area[]): Point {
  const away = ({ left, top }: Area) => Math.hypot(left - x, top - y);
  const [first, ...others] = boxes;
  if (!first) return { x, y };
  const next = others.reduce((best, box) => (away(box) < away(best) ? box : best), first);
  const shift = (by: number, step: number) => by - Math.round(by / step) * step;
  return { x: x + shift(next.left - x, width + GAP), y: y + shift(next.top - y, height + GAP) };
}

/** The first of `places` where a box of this size hides least of the others and is not `covered` itself. */
function leastHiding(places: Point[], { width, height }: Size, boxes: Area[], covered: Area[]) {
  const hiddenAt = ({ x: left, y: top }: Point): number => {
    const [right, bottom] = [left + width, top + height];
    if (covered.some((area) => doTouch({ left, top, right, bottom }, area))) return Number.POSITIVE_INFINITY;
    const shared = (box: Area) =>
      Math.max(0, Math.min(right, box.right) - Math.max(left, box.left)) *
      Math.max(0, Math.min(bottom, box.bottom) - Math.max(top, box.top));
    return boxes.reduce((sum, box) => sum + shared(box), 0);
  };
  const least = Math.min(...places.map(hiddenAt));
  return places.find((place) => hiddenAt(place) === least);
}

/**
 * Places for new boxes side by side: in the middle of `view`, or in the next free field around it, so that
 * boxes that come one after the other stand in rows with those in view. Where the view is full they lie beyond it;
 * but rather than far away a single one lies in view, where it hides least. They keep clear of what is `covered` as
 * well.
 */
export function freePlaces(sizes: Size[], view: Area, boxes: Area[], covered: Area[] = []): Point[] {
  if (sizes.length === 0) return [];
  const { places, width, height } = inRows(sizes);
  const taken = [...boxes, ...covered];
  const shown = boxes.filter((box) => doTouch(box, view));
  const middle = inLine(
    { x: (view.left + view.right - width) / 2, y: (view.top + view.bottom - height) / 2 },
    sizes[0],
    shown,
  );
  /** The fields of a ring around the middle that are `stepX` and `stepY` apart. */
  const fields = (ring: number, stepX: number, stepY: number): Point[] =>
    fieldsAt(ring).map(({ x, y }) => ({
      x: Math.round(middle.x + x * stepX),
      y: Math.round(middle.y + y * stepY),
    }));
  const isInView = ({ x, y }: Point) =>
    x >= view.left && y >= view.top && x + width <= view.right && y + height <= view.bottom;
  const isFree = (place: Point) => !findInTheWay(place, { width, height }, taken);
  const findBeyond = (): Point => {
    for (let ring = 0; ; ring++) {
      const free = fields(ring, width + GAP, height + GAP).find(isFree);
      if (free) return free;
    }
  };

  const [fineX, fineY] = [(view.right - view.left) / FINE_STEPS, (view.bottom - view.top) / FINE_STEPS];
  const inView = [
    ...Array.from({ length: NEAR_RINGS + 1 }, (_, ring) => fields(ring, width + GAP, height + GAP)),
    ...Array.from({ length: FINE_STEPS / 2 + 1 }, (_, ring) => fields(ring, fineX, fineY)),
  ]
    .flat()
    .filter(isInView);
  const free = inView.find(isFree) ?? findBeyond();
  const isFar =
    Math.abs(free.x - middle.x) > view.right - view.left ||
    Math.abs(free.y - middle.y) > view.bottom - view.top;
  const { x, y } =
    (isFar && sizes.length === 1 && leastHiding(inView, { width, height }, shown, covered)) || free;
  return places.map((place) => ({ x: x + place.x, y: y + place.y }));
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
