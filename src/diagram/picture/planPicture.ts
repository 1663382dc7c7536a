import type { Node } from '@xyflow/react';
import type { RootState } from '@/core/state/store';
import { createNodeView, forCanvas } from '@/diagram/canvas/canvasView';
import { drawFarPicture, type FarPictureInput } from '@/diagram/far/drawFarPicture';
import { type FarLine, prepareLines } from '@/diagram/far/farLines';
import { type CanvasState, canvasState } from '@/diagram/view/canvasState';
import { frameOfDiagram } from '@/exchange/picture/frameOfDiagram';
import { doTouch } from '@/model/layout/area';
import { plainLines, visibleParts } from '@/model/layout/shownParts';
import type { DiagramEdge } from '@/model/records/edges';
import type { ExclusiveGroup } from '@/model/records/model';
import type { Size, Viewport } from '@/model/records/nodes';
import { frameOf } from '@/model/relationships/groupGeometry';

/** The whole model, what the window shows of it, or some boxes with the lines between them. */
export type PictureRange = 'model' | 'view' | ReadonlySet<string>;

/** Where the canvas has its boxes at this moment, and which part of them the window shows. */
export interface ViewNow extends Pick<CanvasState, 'drafts' | 'fittedWidths'> {
  place?: Size & Viewport;
}

export interface PicturePlan extends FarPictureInput {
  nodes: Node[];
  /** Those of the boxes that are in the picture; lines may come from others. */
  shown: Node[];
  place: Size & Viewport;
}

/** White around some boxes. An arc goes round its entity further out than the usual margin. */
function marginsAround(lines: FarLine[], arcs: ExclusiveGroup[] = []) {
  const hasArc = arcs.some(({ edgeIds }) => lines.filter(({ edge }) => edgeIds.includes(edge.id)).length > 1);
  const margin = hasArc ? 40 : 30;
  return { left: margin, top: margin, right: margin, bottom: margin, line: margin };
}

export function viewNow(): ViewNow {
  const { drafts, fittedWidths } = canvasState.get();
  const canvas = document.querySelector<HTMLElement>('.diagram-canvas');
  const layer = canvas?.querySelector('.react-flow__viewport');
  if (!canvas || !layer) return { drafts, fittedWidths };
  const { e: x, f: y, a: zoom } = new DOMMatrix(getComputedStyle(layer).transform);
  return {
    drafts,
    fittedWidths,
    place: { width: canvas.clientWidth, height: canvas.clientHeight, x, y, zoom },
  };
}

/**
 * What a picture of the model on show consists of, as it looks in the light when nothing is selected; nothing
 * while there is no diagram, or none of the boxes.
 */
export function planPicture(
  { base: { common } }: RootState,
  range: PictureRange,
  view = viewNow(),
): PicturePlan | undefined {
  if (!view.place) return undefined;
  const { modelInfo, diagramMode, viewMode } = common;
  const { attrs, exclusiveGroups, subtypeGroups } = modelInfo;
  const isSome = typeof range !== 'string';
  const wanted = isSome ? modelInfo.nodes.filter(({ id }) => range.has(id)) : modelInfo.nodes;
  const parts = visibleParts(wanted, modelInfo.edges, diagramMode);
  if (isSome && parts.nodes.length === 0) return undefined;
  const state = { ...view, selectedNodes: new Set<string>() };
  const nodes = createNodeView()({ nodes: parts.nodes, attrs, viewMode, state });
  // What `forCanvas` makes of a line's record is still one, though its type doesn't say so.
  const edges = plainLines(parts.edges, subtypeGroups).map((edge) => forCanvas(edge, false) as DiagramEdge);
  const lines = prepareLines(nodes, edges);
  const content = { nodes, lines, attrs, diagramMode, viewMode, isDark: false, rowsFrom: 0.25 };
  if (range !== 'view') {
    const curves = lines.map((line) => line.curve);
    const margins = isSome ? marginsAround(lines, exclusiveGroups) : undefined;
    const frame = frameOfDiagram(nodes.map(frameOf), curves, margins);
    return { ...content, shown: nodes, place: { ...frame, x: -frame.x, y: -frame.y, zoom: 1 } };
  }
  const { x, y, zoom, width, height } = view.place;
  const area = { left: -x / zoom, top: -y / zoom, right: (width - x) / zoom, bottom: (height - y) / zoom };
  const isInside = (node: Node) => {
    const box = frameOf(node);
    return doTouch({ left: box.x, top: box.y, right: box.x + box.width, bottom: box.y + box.height }, area);
  };
  return {
    ...content,
    lines: lines.filter(({ bounds }) => doTouch(bounds, area)),
    shown: nodes.filter(isInside),
    place: view.place,
  };
}

/** Larger than any preview is shown. */
const SKETCH_SIDE = 1200;

/** A rough picture of entities and lines, as an address; it costs a few milliseconds whatever the size. */
export function sketchPicture({ place, ...content }: PicturePlan): string {
  const { x, y, zoom, width, height } = place;
  const canvas = document.createElement('canvas');
  const scale = SKETCH_SIDE / Math.max(width, height);
  canvas.width = width * scale;
  canvas.height = height * scale;
  const context = canvas.getContext('2d');
  if (!context) return '';
  drawFarPicture(context, content, { x: x * scale, y: y * scale, zoom: zoom * scale }, 1);
  return canvas.toDataURL();
}
