import { doTouch } from '@/model/layout/area';
import type { Size, Viewport } from '@/model/records/nodes';
import { frameOf } from '@/model/relationships/groupGeometry';
import { type BoxSettings, drawBox, type FarBox } from './farBoxes';
import { drawLines, type FarLine } from './farLines';

export interface FarPictureInput extends BoxSettings {
  nodes: FarBox[];
  lines: FarLine[];
}

/**
 * Draws entities and lines as one picture. Zoomed out, a thousand boxes with their rows are more than a page
 * can hold; as a picture they cost a few milliseconds.
 */
export function drawFarPicture(
  context: CanvasRenderingContext2D,
  input: FarPictureInput,
  viewport: Viewport,
  view: Size,
  pixelRatio: number,
): void {
  const { x, y, zoom } = viewport;
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.clearRect(0, 0, view.width * pixelRatio, view.height * pixelRatio);
  const scale = zoom * pixelRatio;
  context.setTransform(scale, 0, 0, scale, x * pixelRatio, y * pixelRatio);
  context.textBaseline = 'middle';
  context.lineJoin = 'round';
  context.lineCap = 'round';

  const area = {
    left: -x / zoom,
    top: -y / zoom,
    right: (view.width - x) / zoom,
    bottom: (view.height - y) / zoom,
  };
  drawLines(context, input.lines, area, zoom);
  for (const box of input.nodes) {
    if (box.type !== 'entityNode') continue;
    const { x: left, y: top, width, height } = frameOf(box);
    if (!doTouch({ left, top, right: left + width, bottom: top + height }, area)) continue;
    drawBox(context, input, box, zoom);
  }
}
