/*
 * Puts the connection points around an entity. Their positions are worked out once for all
 * entities when the module loads; each entity then only looks up which places its lines occupy and
 * closes those to new connections.
 */
import { Handle, type Position, useNodeId } from '@xyflow/react';
import { memo, useMemo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { HANDLE_OUTSET, HANDLE_SIZE, HANDLE_SPOTS } from '@/model/records/handles';
import { placeOf, usedPlaces } from '@/model/relationships/freeSpot';
import { useHandleTooltip } from './entityHandleTooltipToggle';
import './handles.css';

const spots = HANDLE_SPOTS.map((spot) => {
  // Spots on the top and bottom edges are spread from left to right, the others from top to
  // bottom.
  const isAcross = spot.side === 'top' || spot.side === 'bottom';
  const along = isAcross ? 'left' : 'top';
  // A top spot in slot 3 gets left 30%, a negative top that moves it outside the border, and a
  // left margin of minus half its size, so its centre and not its corner sits at 30%.
  return {
    ...spot,
    style: {
      [along]: `${spot.slot * 10}%`,
      [spot.side]: -(HANDLE_SIZE / 2 + HANDLE_OUTSET),
      [isAcross ? 'marginLeft' : 'marginTop']: -HANDLE_SIZE / 2,
    },
  };
});

/** The places where lines start and end. A place that has a line takes no second one. */
export const EntityHandles = memo(function EntityHandles() {
  const entityId = useNodeId() ?? '';
  const edges = useAppSelector((state) => state.base.common.modelInfo.edges);
  // Computed again only when the lines or the entity change, not when the tooltips are switched.
  const used = useMemo(() => usedPlaces(edges, entityId), [edges, entityId]);
  const isTold = useHandleTooltip();
  return spots.map((spot) => {
    const isUsed = used.has(placeOf(spot));
    return (
      <Handle
        key={spot.id}
        id={spot.id}
        title={isTold ? spot.id : undefined}
        type={spot.role}
        position={spot.side as Position}
        isConnectable={!isUsed}
        className={`entity-handle entity-handle-${spot.role}`}
        style={{ ...spot.style, cursor: isUsed ? 'move' : 'crosshair' }}
      />
    );
  });
});
