import { type Area, doTouch } from '@/model/layout/area';
import { areaOf } from '@/model/layout/boxSize';
import type { ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';

interface View {
  area: () => Area;
  /** What lies in view, but under the map of the diagram. */
  covered: () => Area[];
}

let canvas: View | undefined;

/** The canvas tells what of the diagram is in view, until the returned function is called. */
export function showsArea(view: View): () => void {
  canvas = view;
  return () => {
    if (canvas === view) canvas = undefined;
  };
}

export const coveredAreas = (): Area[] => canvas?.covered() ?? [];

const USUAL_CANVAS = { width: 1200, height: 800 };

/** What is in view of the active model, or was when it was last on show. */
export function visibleArea({ viewport }: Pick<ModelRecord, 'viewport'>): Area {
  if (canvas) return canvas.area();
  const { x = 0, y = 0, zoom = 1 } = viewport ?? {};
  return {
    left: -x / zoom,
    top: -y / zoom,
    right: (USUAL_CANVAS.width - x) / zoom,
    bottom: (USUAL_CANVAS.height - y) / zoom,
  };
}

/** Whether the user sees all of a box of the active model: its tools may stand at any corner. */
export function isInView(node: DiagramNode, model: ModelRecord): boolean {
  const view = visibleArea(model);
  const box = areaOf(node, model.attrs);
  const isInside =
    box.left >= view.left && box.top >= view.top && box.right <= view.right && box.bottom <= view.bottom;
  return isInside && !coveredAreas().some((area) => doTouch(area, box));
}
