import { type ReactFlowInstance, useStoreApi } from '@xyflow/react';
import { useEffect } from 'react';
import { showsArea } from '@/editing/visibleArea';
import type { Point } from '@/model/records/nodes';

/** At the top of the canvas lie the model's title and the tools. */
const TITLE_HEIGHT_PX = 48;

let flight: { centre: Point; endsAt: number } | undefined;

/** The view is on its way to `centre`, where it will be at full size. */
export function noteFlight(centre: Point, durationMs: number): void {
  flight = { centre, endsAt: performance.now() + durationMs };
}

export const isFlying = (): boolean => !!flight && performance.now() < flight.endsAt;

/** Lets new boxes appear where the user looks, or will be looking in a moment. */
export function useVisibleArea(canvas: ReactFlowInstance): void {
  const api = useStoreApi();
  useEffect(() => {
    return showsArea({
      area() {
        const { width, height } = api.getState();
        if (flight && isFlying()) {
          const { x, y } = flight.centre;
          return { left: x - width / 2, top: y - height / 2, right: x + width / 2, bottom: y + height / 2 };
        }
        const { x, y, zoom } = canvas.getViewport();
        return {
          left: -x / zoom,
          top: (TITLE_HEIGHT_PX - y) / zoom,
          right: (width - x) / zoom,
          bottom: (height - y) / zoom,
        };
      },
      covered() {
        const map = document.querySelector('.diagram-map:not(.is-away)')?.getBoundingClientRect();
        if (!map?.width || isFlying()) return [];
        const { x: left, y: top } = canvas.screenToFlowPosition({ x: map.left, y: map.top });
        const { x: right, y: bottom } = canvas.screenToFlowPosition({ x: map.right, y: map.bottom });
        return [{ left, top, right, bottom }];
      },
    });
  }, [canvas, api]);
}
