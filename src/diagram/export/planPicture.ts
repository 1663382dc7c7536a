/*
 * Works out what a picture of the active model will cover before it is taken: its size, its shift
 * and zoom, the number of boxes inside and, on request, a quick sketch. `planPicture` reads the
 * store and the canvas once, and `sketch` later draws from that same content. The place of a whole
 * model follows from the geometry of its boxes and lines, that of a view from the canvas element
 * on the page, so only a view can come out as undefined.
 */
import { store } from '@/core/state/store';
import { createNodeView, forCanvas } from '@/diagram/canvas/canvasView';
import { drawFarPicture, type FarPictureInput } from '@/diagram/far/drawFarPicture';
import { prepareLines } from '@/diagram/far/farLines';
import { canvasState } from '@/diagram/view/canvasState';
import type { PictureFrame } from '@/exchange/picture/domToSvg';
import { frameOfDiagram } from '@/exchange/picture/frameOfDiagram';
import { doTouch } from '@/model/layout/area';
import { plainLines, visibleParts } from '@/model/layout/shownParts';
import type { DiagramEdge } from '@/model/records/edges';
import type { Size, Viewport } from '@/model/records/nodes';
import { frameOf } from '@/model/relationships/groupGeometry';

/** The whole model, or what the window shows of it. */
export type PictureScope = 'model' | 'view';

/** A picture of the active model before it is taken. */
export interface PicturePlan {
  frame: PictureFrame;
  boxCount: number;
  /** A rough picture of entities and lines, as an address; it costs a few milliseconds whatever the size. */
  sketch(): string;
}

/** Larger than any preview is shown. */
const SKETCH_SIDE = 1200;

/** Size and place of the picture; nothing while no diagram is on show. */
export function planPicture(scope: PictureScope): PicturePlan | undefined {
  const content = contentOnShow();
  const place = scope === 'model' ? placeOfModel(content) : placeOfView();
  if (!place) return undefined;
  const { x, y, zoom, width, height } = place;
  // The edges of the picture in coordinates of the diagram. With x = -200, zoom 0.5 and a width of
  // 1000, left is 400 and right is 2400.
  const area = {
    left: -x / zoom,
    top: -y / zoom,
    right: (width - x) / zoom,
    bottom: (height - y) / zoom,
  };
  const isInside = (box: FarPictureInput['nodes'][number]) => {
    const frame = frameOf(box);
    return doTouch(
      { left: frame.x, top: frame.y, right: frame.x + frame.width, bottom: frame.y + frame.height },
      area,
    );
  };
  return {
    frame: {
      width,
      height,
      transform: `translate(${x}px, ${y}px) scale(${zoom})`,
      background: '#FFFFFF',
    },
    boxCount: content.nodes.filter(isInside).length,
    sketch() {
      const canvas = document.createElement('canvas');
      // The longer side becomes 1200: a picture of 3000 by 1500 is scaled by 0.4 to 1200 by 600.
      // Smaller pictures are enlarged.
      const scale = SKETCH_SIDE / Math.max(width, height);
      canvas.width = width * scale;
      canvas.height = height * scale;
      const context = canvas.getContext('2d');
      if (!context) return '';
      // Shift and zoom are scaled alike, so the sketch shows the same part as the picture.
      const view = { x: x * scale, y: y * scale, zoom: zoom * scale };
      drawFarPicture(context, content, view, 1);
      return canvas.toDataURL();
    },
  };
}

/** What the canvas shows of the active model, without any selection. */
function contentOnShow(): FarPictureInput {
  const { modelInfo, diagramMode, viewMode } = store.getState().base.common;
  const { attrs, subtypeGroups } = modelInfo;
  const parts = visibleParts(modelInfo.nodes, modelInfo.edges, diagramMode);
  // Works on a copy, so the user's own selection stays as it is.
  const state = { ...canvasState.get(), selectedNodes: new Set<string>() };
  const nodes = createNodeView()({ nodes: parts.nodes, attrs, viewMode, state });
  const edges = plainLines(parts.edges, subtypeGroups).map((edge) => forCanvas(edge, false) as DiagramEdge);
  // Colours are those of the light theme, whatever the page shows.
  return {
    nodes,
    lines: prepareLines(nodes, edges),
    attrs,
    diagramMode,
    viewMode,
    isDark: false,
    rowsFrom: 0.25,
  };
}

function placeOfModel({ nodes, lines }: FarPictureInput): Size & Viewport {
  const curves = lines.map((line) => line.curve);
  const { x, y, width, height } = frameOfDiagram(nodes.map(frameOf), curves);
  // Moves the top left corner of the frame to the origin: one that starts at x = -100 is shifted
  // by 100.
  return { width, height, x: -x, y: -y, zoom: 1 };
}

function placeOfView(): (Size & Viewport) | undefined {
  const canvas = document.querySelector<HTMLElement>('.diagram-canvas');
  const layer = canvas?.querySelector('.react-flow__viewport');
  if (!canvas || !layer) return undefined;
  // The browser reports the transform as a matrix, in which e and f are the shift and a is the
  // scale.
  const { e: x, f: y, a: zoom } = new DOMMatrix(getComputedStyle(layer).transform);
  return { width: canvas.clientWidth, height: canvas.clientHeight, x, y, zoom };
}
