import { captureElement, type PictureFrame } from '@/exchange/picture/domToSvg';
import { canvasState } from './canvasState';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

const MARGIN = 30;

/** The room that the boxes and lines on the page take, in units of the diagram. */
function boundsOf(viewport: Element) {
  const bounds = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  const include = (x: number, y: number, width: number, height: number) => {
    bounds.left = Math.min(bounds.left, x);
    bounds.top = Math.min(bounds.top, y);
    bounds.right = Math.max(bounds.right, x + width);
    bounds.bottom = Math.max(bounds.bottom, y + height);
  };
  for (const node of viewport.querySelectorAll<HTMLElement>('.react-flow__node')) {
    const { e, f } = new DOMMatrix(getComputedStyle(node).transform);
    include(e, f, node.offsetWidth, node.offsetHeight);
  }
  for (const line of viewport.querySelectorAll<SVGPathElement>('.react-flow__edge path[id]')) {
    const { x, y, width, height } = line.getBBox();
    if (width || height) include(x, y, width, height);
  }
  return bounds;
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
    const { left, top, right, bottom } = boundsOf(viewport);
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
