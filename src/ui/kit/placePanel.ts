/** Room that is always left between a panel and the window's edges when it is fitted. */
const MARGIN_PX = 20;

export interface Size {
  width: number;
  height: number;
}
export interface Point {
  x: number;
  y: number;
}
export type PanelPosition = 'center' | 'top-right' | 'bottom-right';

function toPixels(wanted: number | string, fallback: number): number {
  const pixels = typeof wanted === 'number' ? wanted : Number.parseInt(wanted, 10);
  return Number.isFinite(pixels) ? pixels : fallback;
}

/** The size and place of a panel that opens in `window`. */
export function fitPanel(
  wanted: { width: number | string; height: number | string },
  position: PanelPosition,
  window: Size,
): Size & Point {
  const width = Math.min(toPixels(wanted.width, 800), window.width - 2 * MARGIN_PX);
  const height = Math.min(toPixels(wanted.height, 600), window.height - 2 * MARGIN_PX);
  const right = Math.max(0, window.width - width - MARGIN_PX);
  const bottom = Math.max(0, window.height - height - MARGIN_PX);
  if (position === 'top-right') return { width, height, x: right, y: MARGIN_PX };
  if (position === 'bottom-right') return { width, height, x: right, y: bottom };
  const x = Math.max(0, (window.width - width) / 2);
  const y = Math.max(0, (window.height - height) / 2);
  return { width, height, x, y };
}

/** Keeps enough of a dragged panel in the window to take hold of it again. */
export function boundPanel({ x, y }: Point, width: number, window: Size): Point {
  return {
    x: Math.min(Math.max(x, 100 - width), window.width - 100),
    y: Math.min(Math.max(y, 0), window.height - 50),
  };
}

/** Where a panel stands once the window has another size: moved in as far as that shows its end. */
export function followWindow({ x, y, width, height }: Size & Point, window: Size): Point {
  return {
    x: Math.min(x, Math.max(MARGIN_PX, window.width - width - MARGIN_PX)),
    y: Math.min(y, Math.max(MARGIN_PX, window.height - height - MARGIN_PX)),
  };
}

/** The size of a panel at `corner` after a pull; the window's edge counts for more than the least size. */
export function resizePanel(pulled: Size, least: Size, corner: Point, window: Size): Size {
  return {
    width: Math.min(Math.max(least.width, pulled.width), window.width - corner.x - MARGIN_PX),
    height: Math.min(Math.max(least.height, pulled.height), window.height - corner.y - MARGIN_PX),
  };
}

export interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const GAP_PX = 10;

/** The place nearest to `wanted` at which a box lies in `view` and leaves `free` in sight, if there is one. */
export function placeClearOf(free: Edges, box: Size, wanted: Point, view: Edges): Point {
  const into = (start: number, size: number, low: number, high: number) =>
    Math.max(low + GAP_PX, Math.min(start, high - GAP_PX - size));
  const lefts = [wanted.x, free.right + GAP_PX, free.left - GAP_PX - box.width];
  const tops = [wanted.y, free.bottom + GAP_PX, free.top - GAP_PX - box.height];
  let best = { x: wanted.x, y: wanted.y, cost: Number.POSITIVE_INFINITY };
  for (const left of lefts) {
    for (const top of tops) {
      const x = into(left, box.width, view.left, view.right);
      const y = into(top, box.height, view.top, view.bottom);
      const width = Math.min(x + box.width, free.right) - Math.max(x, free.left);
      const height = Math.min(y + box.height, free.bottom) - Math.max(y, free.top);
      const covered = Math.max(width, 0) * Math.max(height, 0);
      const cost = covered * 1000 + Math.hypot(x - wanted.x, y - wanted.y);
      if (cost < best.cost) best = { x, y, cost };
    }
  }
  return { x: best.x, y: best.y };
}
