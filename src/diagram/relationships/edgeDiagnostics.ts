/*
 * Checks a drawn line against the model and writes what it finds to the console, each check
 * switched on by its own flag on the window. The caller hands in the two ends of the line; the
 * position check looks up the box of each end in the active model and lets `isEdgeEndMisplaced`
 * judge it. Nothing is changed or returned, so drawing does not depend on it.
 */
import { activeModel } from '@/core/state/store';
import { EDGE_MARKER_TYPES } from '@/model/notation/markers';
import type { EdgeData } from '@/model/records/edges';
import type { Side } from '@/model/records/handles';
import { findNode } from '@/model/records/lookups';
import type { Point } from '@/model/records/nodes';
import { type Frame, frameOf } from '@/model/relationships/groupGeometry';

interface EdgeDebugFlags {
  DEBUG_EDGE_DISTANCE?: boolean;
  DEBUG_EDGE_POSITION?: boolean;
  DEBUG_MARKERS?: boolean;
}

/** Set on the window, these make lines tell the console how they are drawn. */
const flags = window as EdgeDebugFlags;
/**
 * Read once as the module loads, so these two must be set before that; `DEBUG_MARKERS` is looked
 * up at each report.
 */
const { DEBUG_EDGE_DISTANCE, DEBUG_EDGE_POSITION } = flags;

const MIN_DISTANCE = 48;

export interface DrawnLine {
  id: string;
  data?: EdgeData;
  state: string;
  ends: (Point & { entityId: string; side: Side })[];
}

/** Whether an end lies beside the side it belongs to, or inside the box. */
export function isEdgeEndMisplaced({ x, y }: Point, frame: Frame | undefined, side: Side): boolean {
  // An end whose entity has no frame cannot be judged and counts as in place.
  if (!frame) return false;
  const isAcross = side === 'top' || side === 'bottom';
  const fromMiddle = isAcross ? x - frame.x - frame.width / 2 : y - frame.y - frame.height / 2;
  // Beyond the length of the side, with 5 to spare: on a top side from 0 to 100, x 106 is 56 from
  // the middle, over the limit of 55.
  if (Math.abs(fromMiddle) > (isAcross ? frame.width : frame.height) / 2 + 5) return true;
  const isInsideX = x > frame.x + 3 && x < frame.x + frame.width - 3;
  return isInsideX && y > frame.y + 3 && y < frame.y + frame.height - 3;
}

/** Tells what the flags ask for; nothing, as a rule. */
export function reportLine({ id, data, state, ends }: DrawnLine): void {
  const [start, end] = ends;
  // A line from an entity to itself skips the checks of distance and position.
  const isLoop = start.entityId === end.entityId;
  if (DEBUG_EDGE_DISTANCE && !isLoop) {
    const distance = Math.hypot(end.x - start.x, end.y - start.y);
    if (distance < MIN_DISTANCE) console.warn('[Edge Debug]', id, distance, ends);
    else console.log('[Edge Debug]', id, distance);
  }
  if (DEBUG_EDGE_POSITION && !isLoop) {
    for (const point of ends) {
      const node = findNode(activeModel().nodes, point.entityId);
      const frame = node && frameOf(node);
      if (isEdgeEndMisplaced(point, frame, point.side)) {
        console.warn('[Edge Position Debug]', id, point, frame);
      }
    }
  }
  if (flags.DEBUG_MARKERS) {
    for (const name of ['markerStart', 'markerEnd'] as const) {
      const type = data?.[name];
      if (!type) console.warn('[MarkerDiag]', id, `${name} is missing, the default is used`);
      else if (!(EDGE_MARKER_TYPES as readonly string[]).includes(type)) {
        console.warn('[MarkerDiag]', id, `${name} is unknown:`, type);
      }
    }
    console.log('[MarkerDiag]', id, state, data);
  }
}
