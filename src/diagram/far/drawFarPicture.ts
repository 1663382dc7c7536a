import { type Area, doTouch } from '@/model/layout/area';
import type { Point, Size, Viewport } from '@/model/records/nodes';
import { frameOf } from '@/model/relationships/groupGeometry';
import { type BoxSettings, drawBox, drawFrame, type FarBox } from './farBoxes';
import { drawLines, type FarLine } from './farLines';

export interface FarPictureInput extends BoxSettings {
  nodes: FarBox[];
  lines: FarLine[];
}

/** Frames and the ends of lines stick out of what they belong to. */
const BORDER = 30;

/** What a shift of the picture lays bare, in pixels of the canvas: a strip at one side, and one above or below. */
function baredBy({ x, y }: Point, { width, height }: Size): Area[] {
  const top = y > 0 ? 0 : height + y;
  const left = x > 0 ? 0 : width + x;
  const strips = [
    { left: 0, right: width, top, bottom: top + Math.abs(y) },
    { left, right: left + Math.abs(x), top: Math.max(y, 0), bottom: height + Math.min(y, 0) },
  ];
  return strips.filter((strip) => strip.right > strip.left && strip.bottom > strip.top);
}

/** How far the picture only has to be shifted, by whole pixels; nothing when it has to be drawn anew. */
function shiftBetween(before: Viewport, after: Viewport, ratio: number, { width, height }: Size) {
  const exact = { x: (after.x - before.x) * ratio, y: (after.y - before.y) * ratio };
  const shift = { x: Math.round(exact.x), y: Math.round(exact.y) };
  const isWhole = Math.hypot(exact.x - shift.x, exact.y - shift.y) < 0.01;
  const isNear = Math.abs(shift.x) < width && Math.abs(shift.y) < height;
  return before.zoom === after.zoom && isWhole && isNear ? shift : undefined;
}

/**
 * Draws entities and lines as one picture. Zoomed out, a thousand boxes with their rows are more than a page
 * can hold; as a picture they cost a few milliseconds. While the view moves, only what comes into it is drawn:
 * `before` is where the canvas shows the same things.
 */
export function drawFarPicture(
  context: CanvasRenderingContext2D,
  input: FarPictureInput,
  viewport: Viewport,
  pixelRatio: number,
  before?: Viewport,
): void {
  const { canvas } = context;
  const shift = before && shiftBetween(before, viewport, pixelRatio, canvas);
  context.setTransform(1, 0, 0, 1, 0, 0);
  if (!shift) {
    drawPart(context, input, viewport, pixelRatio, {
      left: 0,
      top: 0,
      right: canvas.width,
      bottom: canvas.height,
    });
    return;
  }
  if (shift.x === 0 && shift.y === 0) return;
  context.globalCompositeOperation = 'copy';
  context.drawImage(canvas, shift.x, shift.y);
  context.globalCompositeOperation = 'source-over';
  for (const strip of baredBy(shift, canvas)) drawPart(context, input, viewport, pixelRatio, strip);
}

/** Draws what lies in `part`, given in pixels of the canvas. */
function drawPart(
  context: CanvasRenderingContext2D,
  input: FarPictureInput,
  { x, y, zoom }: Viewport,
  pixelRatio: number,
  part: Area,
): void {
  const scale = zoom * pixelRatio;
  context.save();
  context.beginPath();
  context.rect(part.left, part.top, part.right - part.left, part.bottom - part.top);
  context.clip();
  context.clearRect(part.left, part.top, part.right - part.left, part.bottom - part.top);
  context.setTransform(scale, 0, 0, scale, x * pixelRatio, y * pixelRatio);
  context.textBaseline = 'middle';
  context.lineJoin = 'round';
  context.lineCap = 'round';

  const area = {
    left: (part.left / pixelRatio - x) / zoom - BORDER,
    top: (part.top / pixelRatio - y) / zoom - BORDER,
    right: (part.right / pixelRatio - x) / zoom + BORDER,
    bottom: (part.bottom / pixelRatio - y) / zoom + BORDER,
  };
  for (const box of input.nodes) if (box.type === 'memoNode') drawFrame(context, box);
  drawLines(context, input.lines, area, zoom);
  for (const box of input.nodes) {
    if (box.type !== 'entityNode') continue;
    const { x: left, y: top, width, height } = frameOf(box);
    if (!doTouch({ left, top, right: left + width, bottom: top + height }, area)) continue;
    drawBox(context, input, box, zoom);
  }
  context.restore();
}
