import { canvasState } from '@/diagram/view/canvasState';
import { captureElement, type PictureFrame } from '@/exchange/picture/domToSvg';
import { boundsOf } from '@/model/layout/area';
import type { Point } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

const MARGIN = 30;

/** The corners of all boxes and lines on the page, in units of the diagram. */
function cornersOn(viewport: Element): Point[] {
  const cornersOf = ({ x, y, width, height }: Frame) => [
    { x, y },
    { x: x + width, y: y + height },
  ];
  const boxes = Array.from(viewport.querySelectorAll<HTMLElement>('.react-flow__node'), (node) => {
    const { e: x, f: y } = new DOMMatrix(getComputedStyle(node).transform);
    return { x, y, width: node.offsetWidth, height: node.offsetHeight };
  });
  const lines = Array.from(
    viewport.querySelectorAll<SVGPathElement>('.react-flow__edge path[id]'),
    (line): Frame => line.getBBox(),
  ).filter(({ width, height }) => width || height);
  return [...boxes, ...lines].flatMap(cornersOf);
}

export interface DiagramCapture {
  frame: PictureFrame;
  toSvg(): Promise<string>;
}

/**
 * Takes the boxes `ids`, or all, with the lines between them, as they look when nothing is selected. Boxes out
 * of view are not on the page, and far away all are one picture, so the canvas shows them for a moment.
 */
export async function captureDiagram(
  ids: ReadonlySet<string> | 'all',
  background?: string,
): Promise<DiagramCapture | undefined> {
  canvasState.set({ captured: ids, nearNode: undefined, nearLine: undefined });
  try {
    await nextFrame();
    await nextFrame();
    const viewport = document.querySelector<HTMLElement>('.diagram-canvas .react-flow__viewport');
    const markers = document.getElementById('global-edge-markers');
    if (!viewport) return undefined;
    const { left, top, right, bottom } = boundsOf(cornersOn(viewport));
    if (left > right) return undefined;
    const frame = {
      width: Math.ceil(right - left) + 2 * MARGIN,
      height: Math.ceil(bottom - top) + 2 * MARGIN,
      transform: `translate(${MARGIN - left}px, ${MARGIN - top}px)`,
      background,
    };
    return { frame, ...captureElement(viewport, frame, markers ? [markers] : []) };
  } finally {
    canvasState.set({ captured: undefined });
  }
}
