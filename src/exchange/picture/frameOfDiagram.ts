import { boundsOf } from '@/model/layout/area';
import { type Curve, pointOn } from '@/model/layout/curves';
import type { Frame } from '@/model/relationships/groupGeometry';

/** White around the boxes; above them there is room for a heading. */
const MARGIN = { left: 50, top: 80, right: 50, bottom: 50 };
/** White beside lines that reach further. */
const LINE_MARGIN = 10;
const CHORDS = 8;

/** The part of a diagram that its picture shows: all boxes with a margin, and all lines. */
export function frameOfDiagram(boxes: Frame[], lines: Curve[]): Frame {
  const held = boxes.length > 0 ? boxes : [{ x: 0, y: 0, width: 0, height: 0 }];
  const corners = held.flatMap(({ x, y, width, height }) => [
    { x: x - MARGIN.left, y: y - MARGIN.top },
    { x: x + width + MARGIN.right, y: y + height + MARGIN.bottom },
  ]);
  const around = lines.flatMap((curve) =>
    Array.from({ length: CHORDS + 1 }, (_, i) => pointOn(curve, i / CHORDS)).flatMap(({ x, y }) => [
      { x: x - LINE_MARGIN, y: y - LINE_MARGIN },
      { x: x + LINE_MARGIN, y: y + LINE_MARGIN },
    ]),
  );
  const { left, top, right, bottom } = boundsOf([...corners, ...around]);
  return { x: left, y: top, width: right - left, height: bottom - top };
}
