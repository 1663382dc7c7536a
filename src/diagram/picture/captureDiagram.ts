import { Queue } from '@/core/support/queue';
import { canvasState } from '@/diagram/view/canvasState';
import { captureElement, type PictureFrame } from '@/exchange/picture/domToSvg';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Boxes as wide as their text are measured once they are on the page, and then their lines move. */
async function allMeasured(): Promise<void> {
  let widths: unknown;
  do {
    widths = canvasState.get().fittedWidths;
    await nextFrame();
    await nextFrame();
  } while (widths !== canvasState.get().fittedWidths);
}

/** The boxes of a picture: some with the lines between them, all, or those in view. */
export type CaptureRange = ReadonlySet<string> | 'model' | 'view';

export interface DiagramCapture {
  frame: PictureFrame;
  toSvg(hasFonts?: boolean): Promise<string>;
}

/** Each changes what the canvas shows. */
const captures = new Queue();

/**
 * Takes the boxes of `range` with their lines, as they look in the light when nothing is selected. Boxes out of
 * view are not on the page, and far away all are one picture, so the canvas shows them for a moment. `findFrame`
 * gets the layer that holds them, and answers nothing when there is nothing to take.
 */
export function captureDiagram(
  range: CaptureRange,
  findFrame: (layer: HTMLElement) => PictureFrame | undefined,
): Promise<DiagramCapture | undefined> {
  return captures.run(async () => {
    canvasState.set({ captured: range, nearNode: undefined, nearLine: undefined });
    try {
      await nextFrame();
      await allMeasured();
      const layer = document.querySelector<HTMLElement>('.diagram-canvas .react-flow__viewport');
      const markers = document.getElementById('global-edge-markers');
      const frame = layer && findFrame(layer);
      return frame ? { frame, ...captureElement(layer, frame, markers ? [markers] : []) } : undefined;
    } finally {
      canvasState.set({ captured: undefined });
    }
  });
}
