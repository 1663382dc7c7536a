import { normalizeMarkerType } from './markers';

const circle = (x: number, y: number, r: number) =>
  `M ${x - r} ${y} a ${r} ${r} 0 1 0 ${2 * r} 0 a ${r} ${r} 0 1 0 ${-2 * r} 0`;

const START: Record<string, string> = {
  _OnlyOne: 'M 9 6 V 18 M 0 12 H 16',
  _ZeroOrOne: `M 7 6 V 18 ${circle(12, 12, 4)} M 0 12 H 7`,
  _OneOrMore: 'M 0 6 L 10 12 L 0 18 M 0 12 H 10 M 12 6 V 18 M 12 12 H 16',
  _ZeroOneOrMore: `M 0 6 L 10 12 L 0 18 M 0 12 H 10 ${circle(13.5, 12, 4)}`,
};

const END: Record<string, string> = {
  _OnlyOne: 'M 16 5 V 19 M 8 12 H 24',
  _ZeroOrOne: `M 15 5 V 19 ${circle(10, 12, 4.5)} M 14.5 12 H 24`,
  _OneOrMore: 'M 23 5 L 12 12 L 23 19 M 12 12 H 23 M 10 5 V 19 M 8 12 H 12',
  _ZeroOneOrMore: `M 23 5 L 12 12 L 23 19 M 12 12 H 23 ${circle(9, 12, 4.5)}`,
};

/** The strokes of a line end in a box of 24 × 24, the line along y = 12. Nothing for an unknown type. */
export const markerShape = (type: string, isStart: boolean): string =>
  (isStart ? START : END)[normalizeMarkerType(type)] ?? '';
