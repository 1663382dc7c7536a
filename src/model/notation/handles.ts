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

/** The centre of a handle on a box of the given size, seen from the box's top left corner. */
export function handleCentre(
  spot: Pick<HandleSpot, 'side' | 'slot'>,
  size: { width: number; height: number },
) {
  const along = spot.slot / 10;
  switch (spot.side) {
    case 'top':
      return { x: size.width * along, y: -HANDLE_OUTSET };
    case 'bottom':
      return { x: size.width * along, y: size.height + HANDLE_OUTSET };
    case 'left':
      return { x: -HANDLE_OUTSET, y: size.height * along };
    case 'right':
      return { x: size.width + HANDLE_OUTSET, y: size.height * along };
  }
}

const KNOWN_IDS = new Set(HANDLE_SPOTS.map((spot) => spot.id));
const DEFAULT_SIDE = { source: 'right', target: 'left' } as const;

/** `handleId` when an entity has it; else the middle of the side it names; else the usual side of its role. */
export function existingHandle(role: HandleSpot['role'], handleId: string | null | undefined): string {
  if (handleId && KNOWN_IDS.has(handleId) && handleId.startsWith(role)) return handleId;
  const spot = `${role}_${stripHandlePrefix(handleId) ?? ''}`;
  if (KNOWN_IDS.has(spot)) return spot;
  return `${role}_${getHandleSide(spot) ?? DEFAULT_SIDE[role]}5`;
}
