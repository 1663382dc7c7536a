/*
 * Gives the drawings of relationship groups their frame and their data. `useLines` turns ids into
 * lines from the store, `useBoxes` takes the nodes at the ends of such lines from the canvas, and
 * `Drawing` spans an svg around the points it is given.
 */
import { type Node, useStore } from '@xyflow/react';
import { type ReactNode, useMemo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { boundsOf } from '@/model/layout/area';
import type { DiagramEdge } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { Point } from '@/model/records/nodes';

const MARGIN = 60;

/** A drawing on the diagram that holds all `points`. */
export function Drawing({ points, children }: { points: Point[]; children: ReactNode }) {
  const bounds = boundsOf(points);
  const [left, top] = [bounds.left - MARGIN, bounds.top - MARGIN];
  // The margin counts on both sides: points from 0 to 100 give left -60 and width 220. With equal
  // viewBox and size, children use canvas coordinates unscaled.
  const [width, height] = [bounds.right + MARGIN - left, bounds.bottom + MARGIN - top];
  return (
    <svg
      className="relationship-group nodrag nopan"
      viewBox={`${left} ${top} ${width} ${height}`}
      style={{ left, top, width, height }}
      aria-hidden
    >
      {children}
    </svg>
  );
}

/**
 * The selector in `useBoxes` builds a new array each time; comparing the items spares a redraw
 * while the nodes are the same objects.
 */
const isSameList = <Item,>(a: Item[], b: Item[]): boolean =>
  a.length === b.length && a.every((item, i) => item === b[i]);

/** The boxes at the ends of `lines`, as they stand on the canvas right now. */
export function useBoxes(lines: DiagramEdge[]): Node[] {
  const ids = useMemo(() => [...new Set(lines.flatMap((line) => [line.source, line.target]))], [lines]);
  return useStore(
    ({ nodeLookup }) =>
      ids.flatMap((id) => {
        const node = nodeLookup.get(id);
        return node ? [node.internals.userNode] : [];
      }),
    isSameList,
  );
}

export function useLines(edgeIds: string[]): DiagramEdge[] {
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  return useMemo(
    () =>
      edgeIds.flatMap((id) => {
        const line = findLine(edges, id);
        return line ? [line] : [];
      }),
    [edges, edgeIds],
  );
}
