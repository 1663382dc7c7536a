import type { Area } from '@/model/layout/area';

const MARGIN = 8;
/** The title and the commands of the diagram. */
const TOP_MARGIN = 48;

/** Where on the window the canvas has room for what floats over its diagram. */
export function canvasArea(canvas: Element): Area {
  const { left, top, right, bottom } = canvas.getBoundingClientRect();
  return { left: left + MARGIN, top: top + TOP_MARGIN, right: right - MARGIN, bottom: bottom - MARGIN };
}
