import { useStore } from '@xyflow/react';
import { type MouseEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { getHandleSide } from '@/model/notation/handles';
import type { DiagramEdge } from '@/model/records/edges';
import type { Point } from '@/model/records/nodes';
import { frameOf } from '@/model/relationships/groupGeometry';
import { moveByHeader } from '@/ui/kit';

const GAP = 10;

/**
 * Beside the entity that all lines share: right of a supertype, left of a common child, unless the lines are
 * there, which are still to be picked.
 */
function useAnchor(line: DiagramEdge | undefined, isBesideParent: boolean) {
  const id = isBesideParent ? line?.source : line?.target;
  const node = useStore(({ nodeLookup }) => (id ? nodeLookup.get(id)?.internals.userNode : undefined));
  if (!node) return undefined;
  const side = getHandleSide(isBesideParent ? line?.sourceHandle : line?.targetHandle);
  const isOnRight = isBesideParent ? side !== 'right' : side === 'left';
  const { x, y, width, height } = frameOf(node);
  return { isOnRight, left: isOnRight ? x + width + GAP : x - GAP, top: y + height / 2 };
}

/** How far the user moved the panel by its header. It begins inside the view, and again with every other `selection`. */
function useOffset(panel: RefObject<HTMLElement | null>, selection: unknown) {
  const zoom = useStore((state) => state.transform[2]);
  const latestZoom = useRef(zoom);
  latestZoom.current = zoom;
  const [offset, setOffset] = useState<Point>({ x: 0, y: 0 });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new selection puts the panel back
  useLayoutEffect(() => {
    const view = panel.current?.closest('.react-flow')?.getBoundingClientRect();
    const box = panel.current?.getBoundingClientRect();
    if (!view || !box) return;
    const into = (start: number, end: number, low: number, high: number) =>
      Math.max(low - start, Math.min(0, high - end)) / latestZoom.current;
    setOffset((before) => {
      const [dx, dy] = [before.x * latestZoom.current, before.y * latestZoom.current];
      return {
        x: into(box.left - dx, box.right - dx, view.left + GAP, view.right - GAP),
        y: into(box.top - dy, box.bottom - dy, view.top + GAP, view.bottom - GAP),
      };
    });
  }, [selection]);
  const drag = (press: MouseEvent) =>
    moveByHeader(press, (dx, dy) => setOffset({ x: offset.x + dx / zoom, y: offset.y + dy / zoom }));
  return { zoom, offset, drag };
}

/**
 * Where the group panel stands on the diagram. It goes with the diagram, but stays as large as text must be to
 * be read.
 */
export function useGroupPanelPlace(
  panel: RefObject<HTMLElement | null>,
  { line, isBesideParent, selection }: { line?: DiagramEdge; isBesideParent: boolean; selection: unknown },
) {
  const anchor = useAnchor(line, isBesideParent);
  const { zoom, offset, drag } = useOffset(panel, selection);
  if (!anchor) return undefined;
  const { isOnRight, left, top } = anchor;
  const style = {
    transformOrigin: isOnRight ? 'left' : 'right',
    transform: [
      `translate(${left + offset.x}px, ${top + offset.y}px)`,
      `translate(${isOnRight ? 0 : -100}%, -50%)`,
      `scale(${Math.max(1, 1 / zoom)})`,
    ].join(' '),
  };
  return { drag, style };
}
