import { type ReactFlowState, useStore } from '@xyflow/react';
import { useMemo } from 'react';
import type { Area } from '@/model/layout/area';

/** Smaller steps draw the lines again more often; larger ones leave more dashes to paint with every movement. */
const GRID = 500;

/** As text, so that a line is drawn again only when the view has crossed the grid. */
function nearArea({ transform: [x, y, zoom], width, height }: ReactFlowState, grid: number): string {
  return [
    Math.floor(-x / zoom / grid) - 1,
    Math.floor(-y / zoom / grid) - 1,
    Math.ceil((width - x) / zoom / grid) + 1,
    Math.ceil((height - y) / zoom / grid) + 1,
  ].join();
}

/** The part of the diagram around the view, in steps of the grid. */
export function useNearArea(grid = GRID): Area {
  const text = useStore((state) => nearArea(state, grid));
  return useMemo(() => {
    const [left, top, right, bottom] = text.split(',').map((cell) => Number(cell) * grid);
    return { left, top, right, bottom };
  }, [text, grid]);
}
