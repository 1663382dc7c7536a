/*
 * Draws the arc of an exclusive group from the current lines and boxes, and opens the group's
 * settings on a double click. The geometry is worked out again only when the lines, the boxes or
 * the notation change.
 */
import { memo, useMemo } from 'react';
import type { ExclusiveGroup } from '@/model/records/model';
import { arcPath } from '@/model/relationships/arcPath';
import { frameOf, getExclusiveArcPoints } from '@/model/relationships/groupGeometry';
import { Drawing, useBoxes, useLines } from './groupDrawing';
import { editGroup } from './groupEdit';

/** The arc over lines of which only one holds at a time. */
export const ExclusiveArcOverlay = memo(function ExclusiveArcOverlay({ group }: { group: ExclusiveGroup }) {
  const lines = useLines(group.edgeIds);
  const nodes = useBoxes(lines);
  const drawing = useMemo(() => {
    const points = getExclusiveArcPoints(lines, nodes);
    // The child is taken from the first line, since the lines of such a group end at the same box.
    const child = nodes.find((node) => node.id === lines[0]?.target);
    // An arc needs two points to span; with fewer, or without the child's box, nothing is drawn.
    if (!child || points.length < 2) return undefined;
    const frame = frameOf(child);
    const corner = { x: frame.x + frame.width, y: frame.y + frame.height };
    // Two opposite corners of the child go along with the arc's points, so the points handed to
    // Drawing span the whole box.
    return { path: arcPath(group.notation, points, frame), points: [...points, frame, corner] };
  }, [lines, nodes, group.notation]);
  if (!drawing) return null;
  return (
    <Drawing points={drawing.points}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: lines are opened the same way, and by their settings */}
      <g
        className="relationship-arc"
        onDoubleClick={(event) => {
          // Keeps the double click from also reaching handlers further up.
          event.stopPropagation();
          editGroup('exclusive', group);
        }}
      >
        <path d={drawing.path} />
        <path d={drawing.path} stroke="transparent" strokeWidth={30} />
      </g>
    </Drawing>
  );
});
