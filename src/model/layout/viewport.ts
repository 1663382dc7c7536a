import type { DiagramNode, Point, Size, Viewport } from '@/model/records/nodes';
import { HEADER_HEIGHT, ROW_HEIGHT } from './boxSize';

const OPENING_MARGIN = 50;

const hasPlace = (viewport: Partial<Viewport> | null | undefined): viewport is Viewport =>
  Number.isFinite(viewport?.x) && Number.isFinite(viewport?.y);

/**
 * Where a model opens: at its own viewport, else at the remembered one, else with its top left box in the
 * top left corner. Nothing for a model without boxes.
 */
export function openingViewport(
  nodes: DiagramNode[],
  own: Partial<Viewport> | undefined,
  remembered?: Partial<Viewport> | null,
): Viewport | undefined {
  for (const viewport of [own, remembered]) {
    if (hasPlace(viewport)) return { x: viewport.x, y: viewport.y, zoom: viewport.zoom || 1 };
  }
  let left = Number.POSITIVE_INFINITY;
  let top = Number.POSITIVE_INFINITY;
  for (const { position } of nodes) {
    if (!position) continue;
    left = Math.min(left, position.x);
    top = Math.min(top, position.y);
  }
  if (!Number.isFinite(left) || !Number.isFinite(top)) return undefined;
  return { x: OPENING_MARGIN - left, y: OPENING_MARGIN - top, zoom: 1 };
}

const LONG_BOX = 200;

interface Row {
  /** Its place among the rows on show. */
  index: number;
  /** How many are on show. */
  count: number;
  columns?: number;
}

/** The point to centre on for a picked box, or for one attribute row of it. */
export function pointToCentre(position: Point, { width, height }: Size, row?: Row): Point {
  if (!row) {
    return {
      x: position.x + width / 2,
      y: position.y + (height >= LONG_BOX ? HEADER_HEIGHT : height) / 2,
    };
  }
  const { index, count, columns = 1 } = row;
  const perColumn = Math.ceil(count / columns);
  return {
    x: position.x + (width / columns) * (Math.floor(index / perColumn) + 0.5),
    y: position.y + HEADER_HEIGHT + ROW_HEIGHT * ((index % perColumn) + 0.5),
  };
}
