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

/** The size of a panel at `corner` after a pull; the window's edge counts for more than the least size. */
export function resizePanel(pulled: Size, least: Size, corner: Point, window: Size): Size {
  return {
    width: Math.min(Math.max(least.width, pulled.width), window.width - corner.x - MARGIN_PX),
    height: Math.min(Math.max(least.height, pulled.height), window.height - corner.y - MARGIN_PX),
  };
}
