/*
 * Draws a subtype group: a line from the supertype to a half circle, and from there a connector
 * for each subtype that can be drawn. Positions are worked out anew from the current lines and
 * boxes on each render; hovering is the only state kept here. A double click on the symbol opens
 * the group for editing.
 */
import { memo, useState } from 'react';
import type { SubtypeGroup } from '@/model/records/model';
import {
  getSubtypeConnectorPaths,
  getSubtypeSymbolPosition,
  getSupertypeLineStart,
} from '@/model/relationships/groupGeometry';
import { classNames } from '@/ui/kit';
import { Drawing, useBoxes, useLines } from './groupDrawing';
import { editGroup } from './groupEdit';
import { SubtypeSymbol } from './SubtypeSymbol';

/** A supertype joined to its subtypes, in place of their single lines. */
export const SubtypeGroupOverlay = memo(function SubtypeGroupOverlay({ group }: { group: SubtypeGroup }) {
  const lines = useLines(group.edgeIds);
  const nodes = useBoxes(lines);
  const [isHovered, setHovered] = useState(false);
  const parent = nodes.find((node) => node.id === group.sourceEntityId);
  if (!parent) return null;
  // A line whose target box is not found adds nothing, as flatMap drops the empty list.
  const children = lines.flatMap((line) => nodes.find((node) => node.id === line.target) ?? []);
  const anchor = getSubtypeSymbolPosition(parent, children);
  const connectors = getSubtypeConnectorPaths(anchor, lines, nodes);
  // With fewer than two connectors there is nothing to join, so no symbol is drawn either.
  if (connectors.length < 2) return null;

  const start = getSupertypeLineStart(parent, anchor);
  const path = `M ${start.x} ${start.y} L ${anchor.x} ${anchor.y}`;
  // The line is doubled across its direction. From 100, 50 to 100, 90 it is vertical, so a
  // complete group gets lines at x 98 and 102; a horizontal one is shifted up and down instead.
  // Shifting along the line would lay the two over each other.
  const isVertical = start.x === anchor.x;
  // The offsets also serve as React keys, so they must differ from one another.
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
      {/* biome-ignore lint/a11y/noStaticElementInteractions: lines are opened the same way, and by their settings */}
      <g
        className="relationship-subtype"
        onMouseEnter={() => setHovered(true)}
        onMouseLeave={() => setHovered(false)}
        onDoubleClick={(event) => {
          // Keeps the double click from reaching handlers further up, which would otherwise act on
          // it as well.
          event.stopPropagation();
          editGroup('subtype', group);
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
