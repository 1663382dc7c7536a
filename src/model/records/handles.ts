import type { Point, Size } from './nodes';

export type Side = 'top' | 'right' | 'bottom' | 'left';

const SLOTS: Record<Side, number[]> = {
  top: [1, 3, 5, 7, 9],
  bottom: [1, 3, 5, 7, 9],
  right: [1, 2, 3, 4, 5, 6, 7, 8, 9],
  left: [1, 2, 3, 4, 5, 6, 7, 8, 9],
};

/** A place on an entity's border where lines attach: `slot` × 10 % along its side. */
export interface HandleSpot {
  /** "source_right5": role, side and slot. */
  id: string;
  role: 'source' | 'target';
  side: Side;
  slot: number;
}

const spotsOf = (role: HandleSpot['role']): HandleSpot[] =>
  (['top', 'bottom', 'right', 'left'] as const).flatMap((side) =>
    SLOTS[side].map((slot) => ({ id: `${role}_${side}${slot}`, role, side, slot })),
  );

/** All 56 handles of an entity: each spot once for lines that leave and once for lines that enter. */
export const HANDLE_SPOTS: HandleSpot[] = [...spotsOf('source'), ...spotsOf('target')];

/** Side length of a handle, and how far its centre lies outside the box. */
export const HANDLE_SIZE = 20;
export const HANDLE_OUTSET = 1.25;
/** Lines meet a handle at its outer rim, so far from the box. */
export const HANDLE_RIM = HANDLE_SIZE / 2 + HANDLE_OUTSET;

const SIDE_ORDER: Side[] = ['top', 'bottom', 'left', 'right'];

export const getHandleSide = (handleId: string | null | undefined): Side | undefined =>
  SIDE_ORDER.find((side) => handleId?.includes(`_${side}`));

export const stripHandlePrefix = (handleId: string | null | undefined): string | undefined =>
  handleId?.replace(/^(source|target)_/, '') || undefined;

/** Moves a point away from a box, out of the side it belongs to. */
export const moveOut = ({ x, y }: Point, side: Side, by: number): Point => {
  if (side === 'left') return { x: x - by, y };
  if (side === 'right') return { x: x + by, y };
  return { x, y: side === 'top' ? y - by : y + by };
};

/** The point on a box's border that lies `share` of the way along `side`, seen from the top left corner. */
export function borderPoint({ width, height }: Size, side: Side, share = 0.5): Point {
  if (side === 'left' || side === 'right') return { x: side === 'left' ? 0 : width, y: height * share };
  return { x: width * share, y: side === 'top' ? 0 : height };
}

/** The centre of a handle on a box of the given size, seen from the box's top left corner. */
export const handleCentre = ({ side, slot }: Pick<HandleSpot, 'side' | 'slot'>, size: Size): Point =>
  moveOut(borderPoint(size, side, slot / 10), side, HANDLE_OUTSET);

const KNOWN_IDS = new Set(HANDLE_SPOTS.map((spot) => spot.id));
const DEFAULT_SIDE = { source: 'right', target: 'left' } as const;

/** `handleId` when an entity has it; else the middle of the side it names; else the usual side of its role. */
export function existingHandle(role: HandleSpot['role'], handleId: string | null | undefined): string {
  if (handleId && KNOWN_IDS.has(handleId) && handleId.startsWith(role)) return handleId;
  const spot = `${role}_${stripHandlePrefix(handleId) ?? ''}`;
  if (KNOWN_IDS.has(spot)) return spot;
  return `${role}_${getHandleSide(spot) ?? DEFAULT_SIDE[role]}5`;
}
