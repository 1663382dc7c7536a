import type { Point, Size } from './placePanel';

type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

const GAP = 8;
const MARGIN = 16;

/** Beside an icon, level with it and inside the window: on the right, else on the left. */
export function placeBeside(icon: Edges, box: Size, view: Size): Point {
  let x = icon.right + GAP;
  if (x + box.width > view.width - MARGIN) x = icon.left - box.width - GAP;
  if (x < MARGIN) x = Math.max(MARGIN, view.width - box.width - MARGIN);
  const middle = (icon.top + icon.bottom - box.height) / 2;
  return { x, y: Math.max(MARGIN, Math.min(middle, view.height - box.height - MARGIN)) };
}

/** Below a button, else above it, inside the window. */
export function placeBelow(button: Edges, box: Size, view: Size): Point {
  const x = button.left + box.width > view.width ? view.width - box.width - MARGIN : button.left;
  const isTooLow = button.bottom + GAP + box.height > view.height;
  const y = isTooLow ? button.top - box.height - GAP : button.bottom + GAP;
  return { x: Math.max(MARGIN, x), y: Math.max(MARGIN, y) };
}

/** Left of a mark, or right of it when the window ends there. */
export function placeLeftOf(mark: Edges, width: number): Point {
  const left = mark.left - width - GAP;
  return { x: left < 10 ? mark.right + GAP : left, y: mark.top - 10 };
}
