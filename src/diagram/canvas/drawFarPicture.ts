/*
 * Paints entities and their lines onto a 2D context in diagram units, with a transform that maps
 * them to the screen. `prepareLines` first turns edge records into curves with bounds, and
 * `drawFarPicture` takes these as part of its input. Whatever lies outside the visible area is
 * skipped, and the zoom decides how much detail the rest gets. Prepared lines are kept between
 * calls, so unchanged boxes and edges must stay the same objects to profit from it.
 */
import { dashOf, getEdgeColorState, strokeOf } from '@/diagram/relationships/lineStyle';
import { emsOf, HEADER_HEIGHT, isShownRow, ROW_HEIGHT, type ViewMode } from '@/model/layout/boxSize';
import { type Area, type Curve, cutCurve } from '@/model/layout/curves';
import { lineShape } from '@/model/layout/edgePath';
import { headerColor, SYMBOL_COLORS } from '@/model/notation/entityColors';
import { markerShape } from '@/model/notation/markerShapes';
import { type EdgeStrokeState, getMarkerRefX } from '@/model/notation/markers';
import type { AttrGroup, AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { getHandleSide, HANDLE_SIZE, handleCentre, type Side } from '@/model/records/handles';
import { findAttrGroup } from '@/model/records/lookups';
import type { EntityNodeData, Point, Size, Viewport } from '@/model/records/nodes';

export interface FarBox {
  id: string;
  type?: string;
  position: Point;
  selected?: boolean;
  measured?: Partial<Size>;
  data: Record<string, unknown>;
}

export interface FarPictureInput {
  nodes: FarBox[];
  /**
   * Comes from `prepareLines` for the same `nodes`; drawing does not work out the curves again.
   */
  lines: FarLine[];
  attrs: AttrGroup[];
  diagramMode: string;
  viewMode: ViewMode;
  isDark: boolean;
}

/** Below these zooms rows, dashes and line ends are too small to be told apart. */
const ROWS_FROM = 0.25;
const DETAILS_FROM = 0.25;

const FONT = 'Pretendard, "Noto Sans KR", "Malgun Gothic", sans-serif';

const COLORS = {
  light: { box: '#ffffff', border: '#9ca3af', text: '#111827', selected: '#4a90e2' },
  dark: { box: '#1f2937', border: '#6b7280', text: '#f3f4f6', selected: '#60a5fa' },
};

const sizeOf = (box: FarBox): Size => ({
  width: box.measured?.width ?? 0,
  height: box.measured?.height ?? 0,
});

function lineEnd(box: FarBox, handle: string | null | undefined, fallback: Side) {
  const side = getHandleSide(handle) ?? fallback;
  // The last digit of the handle id is the slot, and 5 stands in when there is none. The end is
  // then pushed outwards by half a handle, so the line starts at the handle's outer edge and not
  // at its centre.
  const slot = Number(handle?.match(/\d$/)?.[0] ?? 5);
  const centre = handleCentre({ side, slot }, sizeOf(box));
  const outwards = { top: [0, -1], right: [1, 0], bottom: [0, 1], left: [-1, 0] }[side];
  return {
    side,
    x: box.position.x + centre.x + (outwards[0] * HANDLE_SIZE) / 2,
    y: box.position.y + centre.y + (outwards[1] * HANDLE_SIZE) / 2,
  };
}

/** The curve of a line between two boxes as they stand. */
export const curveBetween = (edge: DiagramEdge, source: FarBox, target: FarBox): Curve =>
  lineShape({
    start: lineEnd(source, edge.sourceHandle, 'right'),
    end: lineEnd(target, edge.targetHandle, 'left'),
    isLoop: source === target,
    data: edge.data,
  }).curve;

function drawMarker(
  context: CanvasRenderingContext2D,
  at: Point,
  from: Point,
  type: string,
  isStart: boolean,
) {
  // At both ends the angle follows the line from source to target, so a line running straight to
  // the right gives 0 at either end.
  const angle = isStart ? Math.atan2(from.y - at.y, from.x - at.x) : Math.atan2(at.y - from.y, at.x - from.x);
  context.save();
  context.translate(at.x, at.y);
  context.rotate(angle);
  // Shifting after the rotation works along the marker's own axes, which puts its reference point
  // on the line end at any angle.
  context.translate(-getMarkerRefX(type, isStart), -12);
  context.stroke(new Path2D(markerShape(type, isStart)));
  context.restore();
}

interface FarLine {
  edge: DiagramEdge;
  curve: Curve;
  bounds: Area;
  state: EdgeStrokeState;
}

/**
 * A Bézier curve stays within the hull of its four points, so this area may be too large but
 * cannot cut off a part of the curve.
 */
function boundsOf(curve: Curve): Area {
  const bounds = { left: curve[0].x, top: curve[0].y, right: curve[0].x, bottom: curve[0].y };
  for (const { x, y } of curve) {
    bounds.left = Math.min(bounds.left, x);
    bounds.top = Math.min(bounds.top, y);
    bounds.right = Math.max(bounds.right, x);
    bounds.bottom = Math.max(bounds.bottom, y);
  }
  return bounds;
}

const touches = (a: Area, b: Area): boolean =>
  a.left <= b.right && a.right >= b.left && a.top <= b.bottom && a.bottom >= b.top;

/**
 * Source and target are compared by identity, so a moved box has to be a new object. Colour state
 * is kept as well: an edge whose data or selection changes needs a new record, or its old line is
 * used again.
 */
const prepared = new WeakMap<DiagramEdge, { source: FarBox; target: FarBox; line: FarLine }>();

/** The lines as they run between the boxes. While a box is dragged only its own are reckoned anew. */
export function prepareLines(nodes: FarBox[], edges: DiagramEdge[]): FarLine[] {
  const boxes = new Map(nodes.map((node) => [node.id, node]));
  return edges.flatMap((edge) => {
    const source = boxes.get(edge.source);
    const target = boxes.get(edge.target);
    if (!source || !target) return [];
    const known = prepared.get(edge);
    if (known && known.source === source && known.target === target) return known.line;
    const curve = curveBetween(edge, source, target);
    const state = getEdgeColorState(edge.data, !!edge.selected);
    const line = { edge, curve, bounds: boundsOf(curve), state };
    prepared.set(edge, { source, target, line });
    return line;
  });
}

function drawLines(context: CanvasRenderingContext2D, lines: FarLine[], area: Area, zoom: number): void {
  // One stroke for all lines that look alike costs a fraction of one stroke each.
  const alike = new Map<string, { color: string; dash: number[]; lines: FarLine[] }>();
  for (const line of lines) {
    if (!touches(line.bounds, area)) continue;
    // Below the detail zoom every line is solid, so lines of the same state fall into one group
    // whatever their dash.
    const dash = (zoom >= DETAILS_FROM && dashOf(line.edge.data)) || [];
    const key = `${line.state}${dash.join()}`;
    const group = alike.get(key);
    if (group) group.lines.push(line);
    else alike.set(key, { color: strokeOf(line.state), dash, lines: [line] });
  }
  // Widths are in diagram units. At zoom 0.1 this gives 6 units, or 0.6 pixels on screen; from
  // zoom 0.4 upwards it stays at 1.5 units.
  context.lineWidth = Math.max(1.5, 0.6 / zoom);
  for (const { color, dash, lines } of alike.values()) {
    context.strokeStyle = color;
    context.setLineDash(dash);
    context.beginPath();
    for (const { curve } of lines) {
      // A dashed curve is cut to the visible area. Nothing may be left of it, since its bounds can
      // touch the area while the curve itself passes by.
      const piece = dash.length > 0 ? cutCurve(curve, area)?.curve : curve;
      if (!piece) continue;
      const [a, b, c, d] = piece;
      context.moveTo(a.x, a.y);
      context.bezierCurveTo(b.x, b.y, c.x, c.y, d.x, d.y);
    }
    context.stroke();
    if (zoom < DETAILS_FROM) continue;
    // Markers are stroked solid, and at the ends of the uncut curve, so they stay at the boxes.
    context.setLineDash([]);
    for (const { edge, curve } of lines) {
      drawMarker(context, curve[0], curve[1], edge.data?.markerStart || '_OnlyOne', true);
      drawMarker(context, curve[3], curve[2], edge.data?.markerEnd || '_ZeroOneOrMore', false);
    }
  }
  context.setLineDash([]);
}

const shortened = (text: string, ems: number): string => {
  if (emsOf(text) <= ems) return text;
  let end = text.length;
  // The 0.6 em leaves room for the ellipsis. At least one character stays, however narrow the
  // room.
  while (end > 1 && emsOf(text.slice(0, end)) > ems - 0.6) end -= 1;
  return `${text.slice(0, end)}…`;
};

const nameOf = (data: EntityNodeData, diagramMode: string): string =>
  (diagramMode !== 'L' && data.physicalName?.trim()) || data.entityName || '';

const rowName = (item: AttrItem, diagramMode: string): string =>
  (diagramMode !== 'L' && item.physicalName) || item.text;

function drawRows(
  context: CanvasRenderingContext2D,
  input: FarPictureInput,
  box: FarBox,
  { width }: Size,
): void {
  const colors = COLORS[input.isDark ? 'dark' : 'light'];
  const items = (findAttrGroup(input.attrs, box.id)?.items ?? []).filter((item) =>
    isShownRow(item, input.viewMode),
  );
  const columns = Math.max(Number(box.data.columnCount) || 1, 1);
  // Rows fill one column before the next: 7 rows in 2 columns make 4 per column, so index 5 is the
  // second row of the second column. With no rows this is 0, but then the loop that divides by it
  // does not run.
  const perColumn = Math.ceil(items.length / columns);
  const columnWidth = width / columns;
  context.font = `12px ${FONT}`;
  for (const [index, item] of items.entries()) {
    const x = box.position.x + 8 + columnWidth * Math.floor(index / perColumn);
    const y = box.position.y + HEADER_HEIGHT + ROW_HEIGHT * (index % perColumn) + ROW_HEIGHT / 2;
    // An item without text still takes up its row, which stays blank.
    if (!item.text) continue;
    if (item.symbol) {
      context.fillStyle = SYMBOL_COLORS[item.symbol];
      context.fillText(item.symbol, x, y);
    }
    context.fillStyle = item.style?.fontColor && !input.isDark ? item.style.fontColor : colors.text;
    // Text starts 8 + 14 units into the column, and 28 leaves 6 more free at its right. Divided by
    // the font size this gives ems: a column of 208 units has room for 15.
    context.fillText(shortened(rowName(item, input.diagramMode), (columnWidth - 28) / 12), x + 14, y);
  }
}

function drawBox(context: CanvasRenderingContext2D, input: FarPictureInput, box: FarBox, zoom: number): void {
  const colors = COLORS[input.isDark ? 'dark' : 'light'];
  const size = sizeOf(box);
  const { x, y } = box.position;
  const data = box.data as EntityNodeData;
  const hasRows = zoom >= ROWS_FROM;

  const header = headerColor(data, input.diagramMode, input.isDark);
  context.beginPath();
  context.roundRect(x, y, size.width, size.height, 10);
  // Without rows the whole box is a label.
  context.fillStyle = hasRows ? colors.box : header;
  context.fill();
  if (hasRows) {
    context.fillStyle = header;
    context.beginPath();
    context.roundRect(x, y, size.width, HEADER_HEIGHT, [10, 10, 0, 0]);
    context.fill();
    context.beginPath();
    // The outline has to be the current path again, otherwise the stroke below would run around
    // the header alone.
    context.roundRect(x, y, size.width, size.height, 10);
  }
  context.strokeStyle = box.selected ? colors.selected : colors.border;
  context.lineWidth = Math.max(box.selected ? 3 : 1.5, (box.selected ? 2 : 0.5) / zoom);
  context.stroke();

  const name = nameOf(data, input.diagramMode);
  context.fillStyle = colors.text;
  context.textAlign = 'center';
  const room = size.width * 0.9;
  const wanted = hasRows ? 12 : 10 / zoom;
  // Without rows the name aims at 10 pixels on screen, limited by the box and never under 12
  // units. At zoom 0.1 a box of 200 by 100 with a name of 6 ems wants 100, but the width allows
  // 180 / 6 = 30. A name of 20 ems would get 9, is raised to 12 and then shortened to fit 15 ems.
  const fontSize = Math.max(12, Math.min(wanted, room / Math.max(emsOf(name), 1), size.height * 0.6));
  context.font = `600 ${fontSize}px ${FONT}`;
  const middle = y + (hasRows ? HEADER_HEIGHT : size.height) / 2;
  context.fillText(shortened(name, room / fontSize), x + size.width / 2, middle);
  // `drawRows` places its text by the left edge, so the alignment must be back before it runs.
  context.textAlign = 'left';
  if (hasRows) drawRows(context, input, box, size);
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
  // `clearRect` obeys the transform, and the one from the previous drawing is still set. Without
  // this reset the wrong area would be cleared.
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.clearRect(0, 0, view.width * pixelRatio, view.height * pixelRatio);
  const scale = zoom * pixelRatio;
  // A diagram point p lands on device pixel (p * zoom + x) * pixelRatio: with zoom 0.5, x 100 and
  // ratio 2, p = 40 lands on 240.
  context.setTransform(scale, 0, 0, scale, x * pixelRatio, y * pixelRatio);
  context.textBaseline = 'middle';
  context.lineJoin = 'round';
  context.lineCap = 'round';

  // The view mapped back to diagram units: with zoom 0.5 and x 100, a view 800 wide reaches from
  // -200 to 1400.
  const area = {
    left: -x / zoom,
    top: -y / zoom,
    right: (view.width - x) / zoom,
    bottom: (view.height - y) / zoom,
  };
  // Lines come first, so that boxes cover whatever runs beneath them.
  drawLines(context, input.lines, area, zoom);
  for (const box of input.nodes) {
    // Other boxes are not painted here, though lines that end at them are.
    if (box.type !== 'entityNode') continue;
    const { width, height } = sizeOf(box);
    const { x: left, y: top } = box.position;
    if (!touches({ left, top, right: left + width, bottom: top + height }, area)) continue;
    drawBox(context, input, box, zoom);
  }
}
