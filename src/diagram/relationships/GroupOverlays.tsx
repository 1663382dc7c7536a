import { type Node, useStore, ViewportPortal } from '@xyflow/react';
import { memo, type ReactNode, useEffect, useMemo, useState } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { useAppSelector } from '@/core/state/store';
import type { DiagramEdge } from '@/model/records/edges';
import { findLine } from '@/model/records/lookups';
import type { ExclusiveGroup, SubtypeGroup } from '@/model/records/model';
import type { Point } from '@/model/records/nodes';
import { barkerArcPath } from '@/model/relationships/arcPath';
import {
  frameOf,
  getExclusiveArcPoints,
  getSubtypeConnectorPaths,
  getSubtypeSymbolPosition,
  getSupertypeLineStart,
} from '@/model/relationships/groupGeometry';
import { classNames } from '@/ui/kit';
import {
  cancelGroupMode,
  cancelGroupModes,
  editExclusiveGroup,
  editSubtypeGroup,
  offerGroupForMerge,
  removeFromGroup,
  useGroupModes,
} from './groupMode';
import { RelationshipGroupDialog } from './RelationshipGroupDialog';
import { SubtypeSymbol } from './SubtypeSymbol';

const MARGIN = 60;

/** A drawing on the diagram that holds all `points`. */
function Drawing({ points, children }: { points: Point[]; children: ReactNode }) {
  const left = Math.min(...points.map(({ x }) => x)) - MARGIN;
  const top = Math.min(...points.map(({ y }) => y)) - MARGIN;
  const width = Math.max(...points.map(({ x }) => x)) + MARGIN - left;
  const height = Math.max(...points.map(({ y }) => y)) + MARGIN - top;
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

const isSameList = <Item,>(a: Item[], b: Item[]): boolean =>
  a.length === b.length && a.every((item, i) => item === b[i]);

/** The boxes at the ends of `lines`, as they stand on the canvas right now. */
function useBoxes(lines: DiagramEdge[]): Node[] {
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

function useLines(edgeIds: string[]): DiagramEdge[] {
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

const ExclusiveArcOverlay = memo(function ExclusiveArcOverlay({ group }: { group: ExclusiveGroup }) {
  const lines = useLines(group.edgeIds);
  const nodes = useBoxes(lines);
  const drawing = useMemo(() => {
    const points = getExclusiveArcPoints(lines, nodes);
    const child = nodes.find((node) => node.id === lines[0]?.target);
    if (!child || points.length < 2) return undefined;
    const frame = frameOf(child);
    const corner = { x: frame.x + frame.width, y: frame.y + frame.height };
    return { path: arcPath(group.notation, points, frame), points: [...points, frame, corner] };
  }, [lines, nodes, group.notation]);
  if (!drawing) return null;
  return (
    <Drawing points={drawing.points}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: lines are opened the same way, and by their settings */}
      <g
        className="relationship-arc"
        onDoubleClick={(event) => {
          event.stopPropagation();
          editExclusiveGroup(group);
        }}
      >
        <path d={drawing.path} />
        <path d={drawing.path} stroke="transparent" strokeWidth={30} />
      </g>
    </Drawing>
  );
});

/** Other notations than the usual one get a small curved mark in the middle of their lines. */
function arcPath(
  notation: string,
  points: ReturnType<typeof getExclusiveArcPoints>,
  frame: ReturnType<typeof frameOf>,
): string {
  if (notation === 'BARKER') return barkerArcPath(points, frame);
  const sorted = points.toSorted((a, b) => a.x - b.x);
  const [first, last] = [sorted[0], sorted[sorted.length - 1]];
  const angle = Math.atan2(last.y - first.y, last.x - first.x);
  const x = points.reduce((sum, point) => sum + point.x, 0) / points.length;
  const y = points.reduce((sum, point) => sum + point.y, 0) / points.length;
  const turn = (dx: number, dy: number) =>
    `${x + dx * Math.cos(angle) - dy * Math.sin(angle)} ${y + dx * Math.sin(angle) + dy * Math.cos(angle)}`;
  return `M ${turn(-25, -15)} Q ${x} ${y} ${turn(-25, 15)}`;
}

const SubtypeGroupOverlay = memo(function SubtypeGroupOverlay({ group }: { group: SubtypeGroup }) {
  const lines = useLines(group.edgeIds);
  const nodes = useBoxes(lines);
  const [isHovered, setHovered] = useState(false);
  const parent = nodes.find((node) => node.id === group.sourceEntityId);
  if (!parent) return null;
  const children = lines.flatMap((line) => nodes.find((node) => node.id === line.target) ?? []);
  const anchor = getSubtypeSymbolPosition(parent, children);
  const connectors = getSubtypeConnectorPaths(anchor, lines, nodes);
  if (connectors.length < 2) return null;

  const start = getSupertypeLineStart(parent, anchor);
  const path = `M ${start.x} ${start.y} L ${anchor.x} ${anchor.y}`;
  const isVertical = start.x === anchor.x;
  const offsets = group.isComplete ? [-2, 2] : [0];
  return (
    <Drawing points={[anchor, start, ...connectors.map((connector) => connector.endPoint)]}>
      <g stroke="#B1B1B7" strokeWidth={1.5} fill="none">
        {offsets.map((offset) => (
          <path
            key={offset}
            d={path}
            transform={isVertical ? `translate(${offset} 0)` : `translate(0 ${offset})`}
          />
        ))}
        {connectors.map((connector) => (
          <path key={connector.edgeId} d={connector.path} />
        ))}
      </g>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: as on the arc above */}
      <g
        className="relationship-subtype"
        onMouseEnter={() => setHovered(true)}
        onMouseLeave={() => setHovered(false)}
        onDoubleClick={(event) => {
          event.stopPropagation();
          editSubtypeGroup(group);
        }}
      >
        <SubtypeSymbol anchor={anchor} isExclusive={group.isExclusive} />
        <circle cx={anchor.x} cy={anchor.y - 8} r={20} fill="transparent" />
      </g>
      {group.discriminator && (
        <text
          x={anchor.x + 24}
          y={anchor.y}
          className={classNames('relationship-discriminator', isHovered && 'is-hovered')}
        >
          {group.discriminator}
        </text>
      )}
    </Drawing>
  );
});

/** Arcs and subtype groups over the lines, and the panels in which they are put together. */
export function GroupOverlays() {
  const exclusiveGroups = useAppSelector((state) => state.base.common.modelInfo.exclusiveGroups);
  const subtypeGroups = useAppSelector((state) => state.base.common.modelInfo.subtypeGroups);
  const { exclusive, subtype } = useGroupModes();
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  // biome-ignore lint/correctness/useExhaustiveDependencies: lines picked in one model mean nothing in the next
  useEffect(() => cancelGroupModes, [modelKey]);
  useEvent('EXCLUSIVE_REL_FROM_ATTR_MERGE', offerGroupForMerge);
  return (
    <ViewportPortal>
      {exclusiveGroups?.map((group) => (
        <ExclusiveArcOverlay key={group.id} group={group} />
      ))}
      {subtypeGroups?.map((group) => (
        <SubtypeGroupOverlay key={group.id} group={group} />
      ))}
      {exclusive.active && (
        <RelationshipGroupDialog
          key={exclusive.editingGroup?.id ?? exclusive.mergeInfo?.sourceItem.id ?? 'new'}
          mode={exclusive}
          editingGroupType={exclusive.editingGroup ? 'exclusive' : undefined}
          onRemoveEdge={(id) => removeFromGroup('exclusive', id)}
          onClose={() => cancelGroupMode('exclusive')}
        />
      )}
      {subtype.active && (
        <RelationshipGroupDialog
          key={subtype.editingGroup?.id}
          mode={subtype}
          editingGroupType="subtype"
          onRemoveEdge={(id) => removeFromGroup('subtype', id)}
          onClose={() => cancelGroupMode('subtype')}
        />
      )}
    </ViewportPortal>
  );
}
