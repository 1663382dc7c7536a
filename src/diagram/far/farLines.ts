/*
 * Prepares the relationship lines of the far picture and draws them. prepareLines turns edges into
 * curves with bounds and a colour state, and keeps each result for as long as the edge and both
 * its boxes are the same objects. drawLines then leaves out what does not touch the area, strokes
 * lines of the same look in one path, and adds the markers at their ends when the zoom is near
 * enough for them.
 */
import { dashOf, getEdgeColorState, strokeOf } from '@/diagram/relationships/lineStyle';
import { type Area, boundsOf, doTouch } from '@/model/layout/area';
import { type Curve, cutCurve } from '@/model/layout/curves';
import { markerShape } from '@/model/notation/markerShapes';
import { type EdgeStrokeState, getMarkerRefX } from '@/model/notation/markers';
import type { DiagramEdge } from '@/model/records/edges';
import type { Point } from '@/model/records/nodes';
import { curveBetween } from '@/model/relationships/curveBetween';
import type { GroupBox } from '@/model/relationships/groupGeometry';

/** Below this zoom dashes and line ends are too small to be told apart. */
const DETAILS_FROM = 0.25;

function drawMarker(
  context: CanvasRenderingContext2D,
  at: Point,
  from: Point,
  type: string,
  isStart: boolean,
) {
  // Both angles follow the line from its source to its target, at the start as well as at the end;
  // `from` is the neighbouring control point, which gives the direction of the curve there.
  const angle = isStart ? Math.atan2(from.y - at.y, from.x - at.x) : Math.atan2(at.y - from.y, at.x - from.x);
  context.save();
  context.translate(at.x, at.y);
  context.rotate(angle);
  // Puts the reference point of the marker, 12 units down in its own drawing, on the end of the
  // line.
  context.translate(-getMarkerRefX(type, isStart), -12);
  context.stroke(new Path2D(markerShape(type, isStart)));
  context.restore();
}

export interface FarLine {
  edge: DiagramEdge;
  curve: Curve;
  bounds: Area;
  state: EdgeStrokeState;
}

const prepared = new WeakMap<DiagramEdge, { source: GroupBox; target: GroupBox; line: FarLine }>();

/** The lines as they run between the boxes. While a box is dragged only its own are reckoned anew. */
export function prepareLines(nodes: GroupBox[], edges: DiagramEdge[]): FarLine[] {
  const boxes = new Map(nodes.map((node) => [node.id, node]));
  return edges.flatMap((edge) => {
    const source = boxes.get(edge.source);
    const target = boxes.get(edge.target);
    // An edge whose box is not among the nodes has nowhere to run and is left out.
    if (!source || !target) return [];
    const known = prepared.get(edge);
    // Boxes are compared by identity, so a moved box must come as a new object, or its lines stay
    // where they were.
    if (known && known.source === source && known.target === target) return known.line;
    const curve = curveBetween(edge, source, target);
    const state = getEdgeColorState(edge.data, !!edge.selected);
    const line = { edge, curve, bounds: boundsOf(curve), state };
    prepared.set(edge, { source, target, line });
    return line;
  });
}

export function drawLines(
  context: CanvasRenderingContext2D,
  lines: FarLine[],
  area: Area,
  zoom: number,
): void {
  // One stroke for all lines that look alike costs a fraction of one stroke each.
  const alike = new Map<string, { color: string; dash: number[]; lines: FarLine[] }>();
  for (const line of lines) {
    if (!doTouch(line.bounds, area)) continue;
    // From afar the dash is empty, so dashed and solid lines of one state share a group.
    const dash = (zoom >= DETAILS_FROM && dashOf(line.edge.data)) || [];
    const key = `${line.state}${dash.join()}`;
    const group = alike.get(key);
    if (group) group.lines.push(line);
    else alike.set(key, { color: strokeOf(line.state), dash, lines: [line] });
  }
  context.lineWidth = Math.max(1.5, 0.6 / zoom);
  for (const { color, dash, lines } of alike.values()) {
    context.strokeStyle = color;
    context.setLineDash(dash);
    context.beginPath();
    for (const { curve } of lines) {
      // A dashed curve is cut to the area first, and skipped if nothing of it is left; a solid one
      // is stroked whole and clipped by the canvas.
      const piece = dash.length > 0 ? cutCurve(curve, area)?.curve : curve;
      if (!piece) continue;
      context.moveTo(piece[0].x, piece[0].y);
      // A curve is a starting point followed by three points for each Bézier piece: two controls
      // and an end.
      for (let i = 1; i < piece.length; i += 3) {
        const [b, c, d] = [piece[i], piece[i + 1], piece[i + 2]];
        context.bezierCurveTo(b.x, b.y, c.x, c.y, d.x, d.y);
      }
    }
    context.stroke();
    if (zoom < DETAILS_FROM) continue;
    // Markers are solid even on dashed lines, and they sit at the ends of the whole curve, not of
    // the cut piece.
    context.setLineDash([]);
    for (const { edge, curve } of lines) {
      drawMarker(context, curve[0], curve[1], edge.data?.markerStart || '_OnlyOne', true);
      const [before, end] = curve.slice(-2);
      drawMarker(context, end, before, edge.data?.markerEnd || '_ZeroOneOrMore', false);
    }
  }
  context.setLineDash([]);
}
