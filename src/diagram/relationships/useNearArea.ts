import { type ReactFlowState, useStore } from '@xyflow/react';
import { useMemo } from 'react';
import { useCanvasState } from '@/diagram/view/canvasState';
import type { Area } from '@/model/layout/area';

/** Smaller steps draw the lines again more often; larger ones leave more dashes to paint with every movement. */
const GRID = 500;

/** As text, so that a line is drawn again only when the view has crossed the grid. */
function nearArea({ transform: [x, y, zoom], width, height }: ReactFlowState): string {
  return [
    Math.floor(-x / zoom / GRID) - 1,
    Math.floor(-y / zoom / GRID) - 1,
    Math.ceil((width - x) / zoom / GRID) + 1,
    Math.ceil((height - y) / zoom / GRID) + 1,
  ].join();
}

const EVERYWHERE: Area = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };

/** The part of the diagram around the view, in steps of the grid; all of it while a picture is taken. */
export function useNearArea(): Area {
  const text = useStore(nearArea);
  const isCapturing = useCanvasState((state) => state.captured !== undefined);
  return useMemo(() => {
    if (isCapturing) return EVERYWHERE;
    const [left, top, right, bottom] = text.split(',').map((cell) => Number(cell) * GRID);
    return { left, top, right, bottom };
  }, [text, isCapturing]);
}
