import type { SubtypeAnchor } from '@/model/relationships/groupGeometry';

const RADIUS = 16;
/** The round side faces the supertype. */
const ROTATION = { bottom: 0, top: 180, right: -90, left: 90 };

const CROSS_Y = -0.42 * RADIUS;
const CROSS = 0.42 * RADIUS;

/** A half circle; an X in it tells that an entity is of one subtype only. */
export function SubtypeSymbol({ anchor, isExclusive }: { anchor: SubtypeAnchor; isExclusive: boolean }) {
  return (
    <g transform={`translate(${anchor.x} ${anchor.y}) rotate(${ROTATION[anchor.direction]})`}>
      <path d={`M ${-RADIUS} 0 A ${RADIUS} ${RADIUS} 0 0 1 ${RADIUS} 0 Z`} strokeLinejoin="round" />
      {isExclusive && (
        <path
          d={`M ${-CROSS} ${CROSS_Y - CROSS} L ${CROSS} ${CROSS_Y + CROSS} M ${CROSS} ${CROSS_Y - CROSS} L ${-CROSS} ${CROSS_Y + CROSS}`}
          strokeLinecap="round"
        />
      )}
    </g>
  );
}
