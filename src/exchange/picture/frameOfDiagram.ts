import { boundsOf } from '@/model/layout/area';
import { type Curve, pointOn } from '@/model/layout/curves';
import type { Frame } from '@/model/relationships/groupGeometry';

/** White around the boxes, with room for a heading above them, and beside lines that reach further, for their names. */
const MARGINS = { left: 50, top: 80, right: 50, bottom: 50, line: 40 };
const CHORDS = 8;

/** The part of a diagram that its picture shows: all boxes with a margin, and all lines. */
export function frameOfDiagram(boxes: Frame[], lines: Curve[], margins = MARGINS): Frame {
  const held = boxes.length > 0 ? boxes : [{ x: 0, y: 0, width: 0, height: 0 }];
  const corners = held.flatMap(({ x, y, width, height }) => [
    { x: x - margins.left, y: y - margins.top },
    { x: x + width + margins.right, y: y + height + margins.bottom },
  ]);
  const around = lines.flatMap((curve) =>
    Array.from({ length: CHORDS + 1 }, (_, i) => pointOn(curve, i / CHORDS)).flatMap(({ x, y }) => [
      { x: x - margins.line, y: y - margins.line },
      { x: x + margins.line, y: y + margins.line },
    ]),
  );
  const { left, top, right, bottom } = boundsOf([...corners, ...around]);
  return { x: left, y: top, width: right - left, height: bottom - top };
}
