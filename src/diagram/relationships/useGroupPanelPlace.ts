import { useStore } from '@xyflow/react';
import { type MouseEvent, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { boxElement } from '@/diagram/view/boxElement';
import { canvasArea } from '@/diagram/view/canvasArea';
import type { DiagramEdge } from '@/model/records/edges';
import { getHandleSide } from '@/model/records/handles';
import type { Point } from '@/model/records/nodes';
import { frameOf } from '@/model/relationships/groupGeometry';
import { moveByHeader, placeClearOf } from '@/ui/kit';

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
  return { id, isOnRight, left: isOnRight ? x + width + GAP : x - GAP, top: y + height / 2 };
}

interface GroupPanel {
  panel: RefObject<HTMLElement | null>;
  /** The lines that are picked: a change of them puts the panel back where it belongs. */
  selection: unknown;
  /** Which fields it shows: more of them make it longer. */
  fields: unknown;
}

/** How far the panel stands from where it belongs: moved by its header, or to be in view and beside the entity. */
function useOffset({ panel, selection, fields }: GroupPanel, entityId = '') {
  const zoom = useStore((state) => state.transform[2]);
  const [offset, setOffset] = useState<Point>({ x: 0, y: 0 });
  const placedFor = useRef<unknown>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the panel is placed when its content changes
  useLayoutEffect(() => {
    const canvas = panel.current?.closest('.react-flow');
    const box = panel.current?.getBoundingClientRect();
    if (!canvas || !box) return;
    const isMoved = placedFor.current === selection;
    placedFor.current = selection;
    const { x, y } = isMoved ? offset : { x: 0, y: 0 };
    const wanted = { x: box.left + (x - offset.x) * zoom, y: box.top + (y - offset.y) * zoom };
    const entity = boxElement(entityId)?.getBoundingClientRect() ?? new DOMRect();
    const place = placeClearOf(entity, box, wanted, canvasArea(canvas));
    setOffset({ x: x + (place.x - wanted.x) / zoom, y: y + (place.y - wanted.y) / zoom });
  }, [selection, fields]);
  const drag = (press: MouseEvent) =>
    moveByHeader(press, (dx, dy) => setOffset({ x: offset.x + dx / zoom, y: offset.y + dy / zoom }));
  return { zoom, offset, drag };
}

/**
 * Where the group panel stands on the diagram. It goes with the diagram, but stays as large as text must be to
 * be read.
 */
export function useGroupPanelPlace(
  panel: GroupPanel,
  line: DiagramEdge | undefined,
  isBesideParent: boolean,
) {
  const anchor = useAnchor(line, isBesideParent);
  const { zoom, offset, drag } = useOffset(panel, anchor?.id);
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
