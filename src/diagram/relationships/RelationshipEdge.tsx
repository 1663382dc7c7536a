/*
 * Draws one relationship as an SVG path with its markers, grips and name. The end points and the
 * edge data become a curve, which is cut to the area near the view; the remaining piece gets the
 * stroke, dashes and markers. The place of the name still comes from the whole curve, so cutting
 * does not move it. A line from a box to itself is led around that box, and the room for its name
 * is measured from the box instead of between the ends.
 */
import { type Edge, type EdgeProps, useStore } from '@xyflow/react';
import { memo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { useIsMenuOpen } from '@/diagram/view/lineMenu';
import { curvePath, cutCurve } from '@/model/layout/curves';
import { lineShape } from '@/model/layout/edgePath';
import { getMarkerId } from '@/model/notation/markers';
import type { EdgeData } from '@/model/records/edges';
import type { Side } from '@/model/records/handles';
import type { Point } from '@/model/records/nodes';
import { type Frame, frameOf } from '@/model/relationships/groupGeometry';
import { useDarkMode } from '@/ui/useDarkMode';
import { EdgeLabel } from './EdgeLabel';
import { reportLine } from './edgeDiagnostics';
import { useIsPickedForGroup } from './groupEdit';
import { LineGrips } from './LineGrips';
import { dashOf, getEdgeColorState, strokeOf } from './lineStyle';
import { useNearArea } from './useNearArea';
import './relationships.css';

type RelationshipEdgeProps = EdgeProps<Edge<EdgeData>>;

/** How far apart the ends of a line are that runs from box to box beside it; others have room for any name. */
function gapOf(start: Point & { side: Side }, end: Point): number {
  // From 0, 0 on a right side to 120, 40 the gap is 120, as the line runs more across than down.
  // To 30, 40 it is infinite, which sets no limit.
  const width = Math.abs(end.x - start.x);
  const isSideways = (start.side === 'left' || start.side === 'right') && width > Math.abs(end.y - start.y);
  return isSideways ? width : Number.POSITIVE_INFINITY;
}

/** How wide a name may be where it stands beside the box around which its line leads, and not reach behind it. */
function gapBeside({ x, y, width, height }: Frame, label: Point): number {
  // For a box from x 100 to 300 and a label at x 340 the free distance is 40, so the name may be
  // 80 wide: it spreads to both sides of its point. Above or below the box nothing is in its way.
  if (label.y < y || label.y > y + height) return Number.POSITIVE_INFINITY;
  return 2 * Math.max(x - label.x, label.x - x - width);
}

/** A relationship on the canvas. */
export const RelationshipEdge = memo(function RelationshipEdge({
  id,
  source,
  target,
  sourceX,
  sourceY,
  targetX,
  targetY,
  sourcePosition,
  targetPosition,
  data,
  selected = false,
}: RelationshipEdgeProps) {
  const [isDark] = useDarkMode();
  const isHovered = useAppSelector((state) => state.base.common.hoveredEdgeId === id);
  const isMenuOpen = useIsMenuOpen(id);
  const isPicked = useIsPickedForGroup(id);
  const isConnecting = useStore((state) => state.connection.inProgress);
  // Looked up for a loop only. For other lines the selector yields undefined each time, so a
  // moving node does not render them again through it.
  const box = useStore(({ nodeLookup }) => (source === target ? nodeLookup.get(source) : undefined));
  const area = useNearArea();
  const start = { x: sourceX, y: sourceY, side: sourcePosition as Side };
  const end = { x: targetX, y: targetY, side: targetPosition as Side };
  const loopAround = box && frameOf(box);
  const { curve, label } = lineShape({ start, end, loopAround, data });
  const shown = cutCurve(curve, area);
  // Nothing is drawn when the cut leaves no piece, or when a coordinate is not a finite number,
  // which would make the path invalid. The hooks stand above this return because React needs them
  // in the same order on every render.
  if (!shown || !curve.every(({ x, y }) => Number.isFinite(x) && Number.isFinite(y))) return null;

  // Being picked for a group outranks the colours for selection, hovering and an open menu.
  const state = isPicked ? 'pending-exclusive' : getEdgeColorState(data, selected || isHovered || isMenuOpen);
  reportLine({
    id,
    data,
    state,
    ends: [
      { entityId: source, ...start },
      { entityId: target, ...end },
    ],
  });
  // The dash offset below makes up for the part that was cut off. With dashes of 8 and gaps of 4,
  // a skipped length of 103 gives 103 % 12 = 7, so the pattern goes on as if the line were whole
  // and does not crawl while the view moves.
  const dash = dashOf(data);
  const marker = (type: string, isStart: boolean) => `url(#${getMarkerId(type, isStart, state, isDark)})`;
  const path = curvePath(shown.curve);
  return (
    <>
      <path
        id={id}
        className="relationship-line"
        d={path}
        fill="none"
        stroke={strokeOf(state)}
        strokeWidth={1.5}
        strokeDasharray={dash?.join()}
        strokeDashoffset={dash && shown.skipped % (dash[0] + dash[1])}
        markerStart={shown.hasStart ? marker(data?.markerStart || '_OnlyOne', true) : 'none'}
        markerEnd={shown.hasEnd ? marker(data?.markerEnd || '_ZeroOneOrMore', false) : 'none'}
      />
      {!isConnecting && (
        <>
          <path className="relationship-hit" d={path} />
          <LineGrips start={start} end={end} />
        </>
      )}
      <EdgeLabel
        lineId={id}
        childId={target}
        data={data}
        selected={selected}
        isHovered={isHovered}
        x={label.x}
        y={label.y}
        gap={loopAround ? gapBeside(loopAround, label) : gapOf(start, end)}
      />
    </>
  );
});
