/*
 * Finds what lies at or near a point by calculating with positions and sizes, without asking the
 * page. Entities are tested as rectangles widened by a margin, lines as curves cut into short
 * straight pieces whose distance to the point is measured. Both searches return an id, or
 * undefined when nothing is close enough.
 */
import type { Edge, ReactFlowState } from '@xyflow/react';
import { boundsOf } from '@/model/layout/area';
import { pointOn } from '@/model/layout/curves';
import type { DiagramEdge } from '@/model/records/edges';
import type { Point } from '@/model/records/nodes';
import { curveBetween } from '@/model/relationships/curveBetween';
import type { GroupBox } from '@/model/relationships/groupGeometry';

/** Handles stick out of their box by this much. */
const REACH = 12;

/** The entity under the point, or so near that one of its handles may be. */
export function entityNear({ nodeLookup }: Pick<ReactFlowState, 'nodeLookup'>, { x, y }: Point) {
  let found: string | undefined;
  let foundZ = Number.NEGATIVE_INFINITY;
  for (const node of nodeLookup.values()) {
    // An equal z passes, so of two overlapping entities on the same level the later one in the
    // lookup wins.
    if (node.type !== 'entityNode' || node.internals.z < foundZ) continue;
    const { width = 0, height = 0 } = node.measured;
    const { x: left, y: top } = node.position;
    if (x < left - REACH || y < top - REACH || x > left + width + REACH || y > top + height + REACH) continue;
    found = node.id;
    foundZ = node.internals.z;
  }
  return found;
}

const SAMPLES = 24;

function distance(point: Point, a: Point, b: Point): number {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const length = dx * dx + dy * dy;
  // The share of the piece at which the nearest place lies, held between 0 and 1 so that it can't
  // run past an end; a piece without length counts as its start. From (0, 0) to (10, 0) the point
  // (15, 3) gives 1.5, cut to 1, and so a distance of about 5.83.
  const t = length ? Math.min(Math.max(((point.x - a.x) * dx + (point.y - a.y) * dy) / length, 0), 1) : 0;
  return Math.hypot(point.x - a.x - t * dx, point.y - a.y - t * dy);
}

/** The line that passes within `reach` of the point; the nearest one. */
export function lineNear(
  edges: Edge[],
  boxes: ReadonlyMap<string, GroupBox>,
  point: Point,
  reach: number,
): string | undefined {
  let found: string | undefined;
  // Shrinks with each hit, so the bounds tests below grow stricter and a later line has to be
  // strictly nearer to win.
  let nearest = reach;
  for (const edge of edges) {
    const source = boxes.get(edge.source);
    const target = boxes.get(edge.target);
    if (!source || !target) continue;
    const curve = curveBetween(edge as DiagramEdge, source, target);
    const { left, top, right, bottom } = boundsOf(curve);
    if (point.x < left - nearest || point.x > right + nearest) continue;
    if (point.y < top - nearest || point.y > bottom + nearest) continue;
    let before = curve[0];
    for (let i = 1; i <= SAMPLES; i++) {
      const next = pointOn(curve, i / SAMPLES);
      const gap = distance(point, before, next);
      if (gap < nearest) {
        nearest = gap;
        found = edge.id;
      }
      before = next;
    }
  }
  return found;
}
