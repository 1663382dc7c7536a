import type { Area } from '@/model/layout/area';
import type { ModelRecord } from '@/model/records/model';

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
