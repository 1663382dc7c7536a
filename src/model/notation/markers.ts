/** Line ends: "_" on identifying, ".." on non-identifying lines; both draw alike. */
export const EDGE_MARKER_TYPES = [
  '_OnlyOne',
  '_ZeroOrOne',
  '_ZeroOneOrMore',
  '_OneOrMore',
  '..OnlyOne',
  '..ZeroOrOne',
  '..ZeroOneOrMore',
  '..OneOrMore',
] as const;

export const EDGE_STROKE_STATES = {
  default: '#B1B1B7',
  selected: '#FF0000',
  unconfirmed: '#90EE90',
  'unconfirmed-selected': '#2E8B57',
  'pending-exclusive': '#22c55e',
} as const;

export type EdgeStrokeState = keyof typeof EDGE_STROKE_STATES;

export const getMarkerId = (type: string, isStart: boolean, state: string, isDark: boolean): string =>
  `marker-${isStart ? 'start' : 'end'}-${type}-${state}-${isDark ? 'dark' : 'light'}`;

export const normalizeMarkerType = (type: string): string => type.replace(/^\.\./, '_');

export function getMarkerRefX(type: string, isStart: boolean): number {
  const shape = normalizeMarkerType(type);
  if (isStart) return shape === '_ZeroOneOrMore' ? 17.5 : 16;
  if (shape === '_ZeroOneOrMore') return 4.5;
  return shape === '_ZeroOrOne' ? 5.5 : 8;
}

/** How far a line's end moves outward so that its marker touches the box. */
export const getMarkerInset = (type: string, isStart: boolean): number =>
  isStart ? getMarkerRefX(type, true) - 16 : 8 - getMarkerRefX(type, false);
