import type { Area } from '@/model/layout/area';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';

let canvas: (() => Area) | undefined;

/** The canvas tells what of the diagram is in view, until the returned function is called. */
export function showsArea(getArea: () => Area): () => void {
  canvas = getArea;
  return () => {
    if (canvas === getArea) canvas = undefined;
  };
}

const USUAL_CANVAS = { width: 1200, height: 800 };

/** What is in view of the active model, or was when it was last on show. */
export function visibleArea({ viewport }: Pick<ModelRecord, 'viewport'>): Area {
  if (canvas) return canvas();
  const { x = 0, y = 0, zoom = 1 } = viewport ?? {};
  return {
    left: -x / zoom,
    top: -y / zoom,
    right: (USUAL_CANVAS.width - x) / zoom,
    bottom: (USUAL_CANVAS.height - y) / zoom,
  };
}

/** With less of it in view a new box is as good as lost. */
const LEAST_SEEN = 100;

/** Whether the user sees enough of a box of the active model to notice it. */
export function isInView({ position: { x, y } }: DiagramNode, model: Pick<ModelRecord, 'viewport'>): boolean {
  const { left, top, right, bottom } = visibleArea(model);
  return x >= left && y >= top && x <= right - LEAST_SEEN && y <= bottom - LEAST_SEEN;
}
