import type { Edge, Node } from '@xyflow/react';
import { useMemo } from 'react';
import { useGroupEdit } from '@/diagram/relationships/groupEdit';
import { useNearArea } from '@/diagram/relationships/useNearArea';
import { useCanvasState } from '@/diagram/view/canvasState';
import type { Area } from '@/model/layout/area';
import { useKept } from './useCanvasLists';

/** More lines than this are a selection of everything, and the picture shows that as well. */
const MOST_IN_PICTURE = 20;

/** Whenever a moving view crosses this grid, the whole canvas is drawn anew: that has to be seldom. */
const GRID = 3000;

/** The sides of `area` beyond which a box lies, as bits. A line whose boxes share one can't come into it. */
function sidesBeyond({ position: { x, y }, measured = {} }: Node, area: Area): number {
  const isBeyond = [
    x + (measured.width ?? 0) < area.left,
    x > area.right,
    y + (measured.height ?? 0) < area.top,
    y > area.bottom,
  ];
  return isBeyond.reduce((bits, is, side) => (is ? bits | (1 << side) : bits), 0);
}

/**
 * The lines that the canvas gets, which goes through all of them at every change: those around the view, and the
 * selected ones, or a click on the ground would leave them selected. Far away only those in use: the others are in
 * the picture.
 */
export function useMountedLines(nodes: Node[], edges: Edge[], isPictured: boolean): Edge[] {
  const nearLine = useCanvasState((state) => state.nearLine);
  const picked = useGroupEdit()?.lineIds;
  const area = useNearArea(GRID);
  const lines = useMemo(() => {
    if (!isPictured) {
      const sides = new Map(nodes.map((node) => [node.id, sidesBeyond(node, area)]));
      const isNear = ({ source, target }: Edge) => !((sides.get(source) ?? 0) & (sides.get(target) ?? 0));
      return edges.filter((edge) => edge.selected || isNear(edge));
    }
    const selected = edges.filter((edge) => edge.selected);
    const shown = selected.length > MOST_IN_PICTURE ? [] : selected;
    const others = edges.filter(({ id }) => id === nearLine || picked?.includes(id));
    return [...new Set([...shown, ...others])];
  }, [nodes, edges, isPictured, nearLine, picked, area]);
  return useKept(lines);
}
