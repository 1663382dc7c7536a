import { type ReactFlowState, useStore } from '@xyflow/react';
import { useMemo } from 'react';
import type { Area } from '@/model/layout/area';

const GRID = 1000;

/** As text, so that a line is drawn again only when the view has crossed the grid. */
function nearArea({ transform: [x, y, zoom], width, height }: ReactFlowState): string {
  return [
    Math.floor(-x / zoom / GRID) - 1,
    Math.floor(-y / zoom / GRID) - 1,
    Math.ceil((width - x) / zoom / GRID) + 1,
    Math.ceil((height - y) / zoom / GRID) + 1,
  ].join();
}

/** The part of the diagram around the view, in steps of 1,000 px. */
export function useNearArea(): Area {
  const text = useStore(nearArea);
  return useMemo(() => {
    const [left, top, right, bottom] = text.split(',').map((cell) => Number(cell) * GRID);
    return { left, top, right, bottom };
  }, [text]);
}
