import { Handle, type Position } from '@xyflow/react';
import { useEffect, useMemo, useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import {
  HANDLE_OUTSET,
  HANDLE_SIZE,
  HANDLE_SPOTS,
  type HandleSpot,
  stripHandlePrefix,
} from '@/model/notation/handles';
import { getIncomingEdges, getOutgoingEdges } from '@/model/records/lookups';
import { entityHandleTooltipToggle } from './entityHandleTooltipToggle';

const OUTSIDE = -HANDLE_SIZE / 2 - HANDLE_OUTSET;

function placeOf({ side, slot }: HandleSpot) {
  const along = `${slot * 10}%`;
  const isUpright = side === 'left' || side === 'right';
  return isUpright
    ? { top: along, [side]: OUTSIDE, marginTop: -HANDLE_SIZE / 2 }
    : { left: along, [side]: OUTSIDE, marginLeft: -HANDLE_SIZE / 2 };
}

const HANDLES = HANDLE_SPOTS.map((spot) => ({ ...spot, style: placeOf(spot) }));

/** The places of an entity where lines start and end. They exist while the pointer is near. */
export function EntityHandles({ entityId }: { entityId: string }) {
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  const [hovered, setHovered] = useState('');
  const isTold = useTooltipSwitch();

  /** Handles with a line, and the spots these take. */
  const { used, taken } = useMemo(() => {
    const ids = [
      ...getOutgoingEdges(edges, entityId).map((edge) => edge.sourceHandle),
      ...getIncomingEdges(edges, entityId).map((edge) => edge.targetHandle),
    ];
    return { used: new Set(ids), taken: new Set(ids.map(stripHandlePrefix)) };
  }, [edges, entityId]);

  return (
    <>
      {HANDLES.map(({ id, role, side, style }) => (
        <Handle
          key={id}
          id={id}
          type={role}
          position={side as Position}
          isConnectable={!taken.has(stripHandlePrefix(id))}
          className={`entity-handle is-${role}${used.has(id) ? ' is-used' : ''}`}
          style={style}
          title={isTold && hovered === id ? id : undefined}
          onMouseEnter={() => setHovered(id)}
          onMouseLeave={() => setHovered((now) => (now === id ? '' : now))}
        />
      ))}
    </>
  );
}

function useTooltipSwitch(): boolean {
  const [isEnabled, setEnabled] = useState(entityHandleTooltipToggle.enabled);
  useEffect(() => entityHandleTooltipToggle.subscribe(setEnabled), []);
  return isEnabled;
}
